namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>Pulls a way through a row of openings tight, like a string.</summary>
internal static class Funnel
{
    /// <summary>The corners of the shortest way through the openings, without the first place.</summary>
    public static List<Vector2> Pull(Vector2 from, Vector2 to, List<(Vector2 Left, Vector2 Right)> openings)
    {
        var corners = new List<Vector2>();
        openings.Add((to, to));
        var tip = from;
        var left = from;
        var right = from;
        var leftAt = 0;
        var rightAt = 0;
        for (var i = 0; i < openings.Count; i++)
        {
            var next = openings[i];
            if (Turn(right, next.Right) >= 0)
            {
                if (right == tip || Turn(left, next.Right) < 0)
                {
                    right = next.Right;
                    rightAt = i;
                }
                else
                {
                    i = GoRound(left, leftAt);
                    continue;
                }
            }
            if (Turn(left, next.Left) <= 0)
            {
                if (left == tip || Turn(right, next.Left) > 0)
                {
                    left = next.Left;
                    leftAt = i;
                }
                else
                {
                    i = GoRound(right, rightAt);
                }
            }
        }
        corners.Add(to);
        return corners;

        // Above 0 when the second place lies to the left of the first, as seen from the tip.
        float Turn(Vector2 first, Vector2 second) => Vector2.Cross(first - tip, second - tip);

        // One side has crossed the other: the way bends there, and a new funnel begins.
        int GoRound(Vector2 corner, int at)
        {
            corners.Add(corner);
            tip = left = right = corner;
            leftAt = rightAt = at;
            return at;
        }
    }
}
