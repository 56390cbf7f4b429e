namespace Game.Scripts.Panel;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Finds a place for a label where neither the HUD nor the window's edge hides it and where it hides no plate.</summary>
internal static class ScreenRoom
{
    /// <summary>Pixels between two of the points that are looked at, at most.</summary>
    private const float Mesh = 30;

    /// <summary>What cannot be read is worse than what covers something else.</summary>
    private const int Hidden = 4,
        Covering = 1;

    /// <param name="lowerLeft">the label's corner before the step, in pixels</param>
    /// <param name="steps">the first of equally good ones wins</param>
    /// <param name="owner">the plate that the label belongs to</param>
    public static Vector2 FindStep(
        Vector2 lowerLeft,
        Vector2 size,
        ReadOnlySpan<Vector2> steps,
        SidePanel? owner = null
    )
    {
        var others = OverlayService.single.overlayItemList.OfType<BuildPanel>().Where(plate => plate != owner).ToList();
        var best = steps[0];
        var least = int.MaxValue;
        foreach (var step in steps)
        {
            var cost = CostOf(lowerLeft + step, size, others);
            if (cost >= least)
                continue;
            least = cost;
            best = step;
        }
        return best;
    }

    private static int CostOf(Vector2 lowerLeft, Vector2 size, List<BuildPanel> others)
    {
        var window = new Vector2(GameWindow.Size.X, GameWindow.Size.Y);
        var columns = (int)MathF.Ceiling(size.X / Mesh);
        var rows = (int)MathF.Ceiling(size.Y / Mesh);
        var cost = 0;
        for (var column = 0; column <= columns; column++)
        {
            for (var row = 0; row <= rows; row++)
            {
                var point = lowerLeft + size * new Vector2((float)column / columns, (float)row / rows);
                if (point != Vector2.Clamp(point, Vector2.Zero, window) || Overlays.PointerOverUi(point))
                    cost += Hidden;
                else if (others.Exists(plate => plate.LiesOn(point)))
                    cost += Covering;
            }
        }
        return cost;
    }
}
