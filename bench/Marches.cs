namespace Hexmarch.Bench;

using Hexmarch.Tests;

internal static class Marches
{
    /// <summary>As <see cref="Match.Run"/>, but all troops march to and fro.</summary>
    public static void RunForEver(this Match match, int until) =>
        match.Run(
            until,
            _ =>
            {
                foreach (var move in match.Logic.UnitList.Select(unit => unit.MoveProp))
                {
                    if (move.PlanIndex + 2 == move.Plan.Length)
                        (move.Plan, move.PlanIndex) = ([move.Plan[^2], .. move.Plan.Reverse()], 0);
                }
            }
        );
}
