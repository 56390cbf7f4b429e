namespace Hexmarch.Bench;

using Hexmarch.Tests;

internal static class Marches
{
    /// <summary>As <see cref="Match.Run"/>, but troops that no building has room for never settle.</summary>
    public static void RunForEver(this Match match, int until) =>
        match.Run(
            until,
            _ =>
            {
                foreach (var unit in match.Logic.UnitList)
                    unit.refusals = 0;
            }
        );
}
