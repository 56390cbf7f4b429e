namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A look of a <see cref="ShowGuide"/>.</summary>
[Saved]
public sealed class ShowGuideItem
{
    public string key = "";
    public Material? material;

    /// <summary>The width of the line.</summary>
    public float size;
}

/// <summary>An arched line from one point of the map to another: a standing order, a leg of a drawn path.</summary>
public class ShowGuide : Component
{
    public Ribbon lineRenderer = null!;

    /// <summary>The rise of the arch's control point.</summary>
    public float height = 2;
    public List<ShowGuideItem> list = [];

    /// <summary>The least width in the table view at zoom 1. It grows with the zoom, but less.</summary>
    public float farWidth;

    private float _nearWidth;

    public void SetPositions(Vector3 a, Vector3 b) =>
        lineRenderer.SetPoints(Lines.Arch(TerrainHeight.Lift(a), TerrainHeight.Lift(b), height).AsSpan());

    public void ChangeColor(Colour colour) => lineRenderer.SetColour(colour);

    public void Clear() => lineRenderer.Clear();

    /// <summary>An unknown key leaves the look as it is.</summary>
    public void SetType(string key)
    {
        if (list.Find(item => item.key == key) is not { } look)
            return;
        lineRenderer.SetMaterial(look.material);
        lineRenderer.Width = _nearWidth = look.size;
    }

    protected override void WhenStarted() => _nearWidth = lineRenderer.Width;

    protected override void EachLateFrame() =>
        lineRenderer.FitZoom(_nearWidth, farWidth, Global.MapShow ? SystemInput.process : 0);
}
