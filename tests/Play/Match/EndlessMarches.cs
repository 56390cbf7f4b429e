namespace Hexmarch.Tests;

using global::Game;

/// <summary>For measures of a battle in which the number of marching troops stays the same.</summary>
internal static class EndlessMarches
{
    /// <summary>Whoever comes to the end of the way turns round.</summary>
    public static void KeepMarching(this GameLogicModule rules)
    {
        foreach (var move in rules.UnitList.Where(unit => unit.live).Select(unit => unit.MoveProp))
        {
            if (move.PlanIndex + 2 < move.Plan.Length)
                continue;
            move.Plan = [move.Plan[^2], .. move.Plan.Reverse()];
            move.PlanIndex = 0;
        }
    }
}
