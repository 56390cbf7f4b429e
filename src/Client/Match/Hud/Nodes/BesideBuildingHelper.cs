namespace Kiv;

using System.Numerics;
using Game.Elements;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Keeps a floating panel beside the chosen building, on the side that has room, and inside the window. The building is marked meanwhile.
/// </summary>
public sealed class BesideBuildingHelper : BindHelper
{
    /// <summary>Canvas units between the building's middle and the panel.</summary>
    public float gap = 90;

    /// <summary>Canvas units that stay free along the top and the bottom of the window.</summary>
    public float top = 24;
    public float bottom = 24;

    private BuildElement? _marked;

    protected override void WhenShown() => Place();

    protected override void WhenHidden() => Mark(null);

    protected override void EachLateFrame() => Place();

    private void Mark(BuildElement? build)
    {
        if (build == _marked)
            return;
        // The buildings of a formation stay marked.
        if (_marked is { exist: true, mapKey: "" })
            _marked.Cancel();
        _marked = build;
        build?.Select();
    }

    private void Place()
    {
        if (!obj.Exists() || Camera.Main is not { } view || SceneObject.FindAbove<Canvas>() is not { } canvas)
            return;
        Mark(obj.Get<BuildElement>());
        // Its rows may have changed in this frame.
        canvas.Update();
        var building = view.ToScreen(obj.Position);
        var window = canvas.Rect.WorldPoint(Vector2.One);
        var half = OwnRect.Size / 2 * canvas.Scale;
        var reach = half.X + gap * canvas.Scale;
        var x = building.X <= window.X / 2 + reach / 2 ? building.X + reach : building.X - reach;
        var y = Math.Max(building.Y, half.Y + bottom * canvas.Scale);
        y = Math.Min(y, window.Y - half.Y - top * canvas.Scale);
        SceneObject.Position = new(MathF.Round(Math.Max(half.X, Math.Min(x, window.X - half.X))), MathF.Round(y), 0);
    }
}
