namespace Game.Scripts.Panel;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Finds a place for a label where neither the HUD nor the window's edge hides it and where it hides no plate.</summary>
internal static class ScreenRoom
{
    /// <summary>Pixels between two of the points that are looked at, at most.</summary>
    private const float Mesh = 30;

    /// <summary>Pixels at the window's sides that stay free: a plate moves a little when its building grows.</summary>
    private const float Edge = 12;

    /// <summary>A hidden point is as bad as so many covered plates.</summary>
    private const int Hidden = 2;

    /// <param name="lowerLeft">the label's corner before the step, in pixels</param>
    /// <param name="steps">the first of equally good ones wins</param>
    public static Vector2 FindStep(Vector2 lowerLeft, Vector2 size, ReadOnlySpan<Vector2> steps) =>
        FindStep(lowerLeft, size, steps, owner: null, out _);

    /// <param name="owner">the plate that the label belongs to</param>
    /// <param name="isClear">the label neither covers anything nor is covered</param>
    public static Vector2 FindStep(
        Vector2 lowerLeft,
        Vector2 size,
        ReadOnlySpan<Vector2> steps,
        SidePanel? owner,
        out bool isClear
    )
    {
        var others = OverlayService.single.overlayItemList.OfType<SidePanel>().Where(plate => plate != owner).ToList();
        var best = steps[0];
        var least = int.MaxValue;
        foreach (var step in steps)
        {
            var cost = CostOf(lowerLeft + step, size, others);
            if (cost >= least)
                continue;
            least = cost;
            best = step;
            if (cost == 0)
                break;
        }
        isClear = least == 0;
        return best;
    }

    private static int CostOf(Vector2 lowerLeft, Vector2 size, List<SidePanel> others)
    {
        var place = PlateBounds.FromPixels(lowerLeft, lowerLeft + size);
        return others.Count(plate => plate.LiesOn(place)) + Hidden * CountHidden(lowerLeft, size);
    }

    /// <summary>How many points of a mesh over the label the player would not see.</summary>
    private static int CountHidden(Vector2 lowerLeft, Vector2 size)
    {
        var window = new Vector2(GameWindow.Size.X, GameWindow.Size.Y);
        var bars = OverlayService.single.Bars;
        var columns = (int)MathF.Ceiling(size.X / Mesh);
        var rows = (int)MathF.Ceiling(size.Y / Mesh);
        var hidden = 0;
        for (var column = 0; column <= columns; column++)
        {
            for (var row = 0; row <= rows; row++)
            {
                var point = lowerLeft + size * new Vector2((float)column / columns, (float)row / rows);
                var isOutside = point != Vector2.Clamp(point, new(Edge, 0), window - new Vector2(Edge, 0));
                var isUnderBars = point == Vector2.Clamp(point, bars.Min, bars.Max);
                hidden += isOutside || isUnderBars || Overlays.PointerOverUi(point) ? 1 : 0;
            }
        }
        return hidden;
    }
}
