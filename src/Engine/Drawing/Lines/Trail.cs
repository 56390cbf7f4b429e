/*
 * Records where its object has been and draws that path as a band of quads turned towards the
 * viewer. EachLateFrame appends places with their times and drops expired ones, so the list runs
 * from oldest to newest; Write walks it backwards, starting at the object's current position.
 * Hiding empties the list, so a trail shown again starts afresh.
 */
namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// A trail renderer: the object's recent path as a camera-facing band that narrows and fades behind it.
/// </summary>
public sealed class Trail : Component, IDynamicGeometry
{
    private static readonly Material Plain = new()
    {
        Name = "trail",
        Shader = "ribbon",
        Blend = BlendMode.Fade,
        Queue = 3200,
    };

    private readonly List<(Vector3 Place, double Time)> _way = [];

    /// <summary>Seconds until it has faded.</summary>
    public float Lasts = 0.5f,
        Width = 0.08f;
    public Colour Colour = Colour.White;
    public float Glow;

    [Saved]
    public Material SharedMaterial { get; set; } = Plain;
    Material IDynamicGeometry.Material => SharedMaterial;

    /// <summary>Clears the trail, for an object that was teleported.</summary>
    public void Clear() => _way.Clear();

    protected override void WhenShown() => DynamicGeometryList.Add(this);

    protected override void WhenHidden()
    {
        DynamicGeometryList.Remove(this);
        _way.Clear();
    }

    protected override void EachLateFrame()
    {
        var now = Stage.Clock.ExactTime;
        var place = SceneObject.Position;
        // A new point needs a move of more than half the width: 0.04 units at the default 0.08.
        if (_way.Count == 0 || (_way[^1].Place - place).LengthSquared() > Width * Width / 4)
            _way.Add((place, now));
        while (_way.Count > 0 && now - _way[0].Time > Lasts)
            _way.RemoveAt(0);
    }

    void IDynamicGeometry.Write(QuadWriter pen, in CameraView sight)
    {
        if (_way.Count == 0)
            return;
        pen.Glow = Glow;
        var now = Stage.Clock.ExactTime;
        var place = SceneObject.Position;
        var side = Vector3.Zero;
        var colour = Vertex.Pack(Colour);
        for (var i = _way.Count - 1; i >= 0; i--)
        {
            var (next, time) = _way[i];
            // Falls from 1 to 0 over a point's life: with Lasts at 0.5, a point 0.2 seconds old
            // keeps 0.6 of width and alpha.
            var left = MathF.Max(0, 1 - (float)(now - time) / Lasts);
            var across = Vector3.Cross(next - place, next - sight.Eye).Normalised() * Width / 2;
            // Zero when the point coincides with the last place or lies in line with the eye;
            // place then stays, so the next quad spans the gap.
            if (across == Vector3.Zero)
                continue;
            if (side == Vector3.Zero)
                side = across;
            var faded = Vertex.Pack(Colour.WithAlpha(Colour.A * left));
            pen.Quad(place - side, place + side, next + across * left, next - across * left, colour, faded, 0, 1);
            place = next;
            side = across * left;
            colour = faded;
        }
        pen.Glow = 0;
    }
}
