namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// Sun, sky and distance fog of a scene. The sun shines along its object's forward direction. A scene without one uses
/// the defaults.
/// </summary>
public sealed class Daylight : Component
{
    private static readonly List<Daylight> Shown = [];
    private static readonly Vector3 Afternoon = Vector3.Normalize(new(0.62f, -1, 0.55f));

    [Saved]
    public Colour Sun { get; set; } = new(0.84f, 0.73f, 0.54f);

    /// <summary>The ambient light from above and from below.</summary>
    [Saved]
    public Colour SkyLight { get; set; } = new(0.45f, 0.51f, 0.6f);

    [Saved]
    public Colour GroundLight { get; set; } = new(0.45f, 0.41f, 0.37f);

    [Saved]
    public Colour Horizon { get; set; } = new(0.93f, 0.88f, 0.8f);

    [Saved]
    public Colour Zenith { get; set; } = new(0.42f, 0.66f, 0.88f);

    /// <summary>The distance at which things begin to fade into the horizon.</summary>
    [Saved]
    public float HazeFrom { get; set; } = 28;

    /// <summary>How many units further they are mostly gone.</summary>
    [Saved]
    public float HazeDepth { get; set; } = 90;

    [Saved]
    public bool CastsShadows { get; set; } = true;

    internal static readonly Daylight Default = new();
    internal static Daylight Current => Shown.Count > 0 ? Shown[^1] : Default;

    internal Vector3 Direction => SceneObject?.Forward ?? Afternoon;

    internal void Tell(ShaderProgram program)
    {
        program.Set("sunDirection", Direction);
        program.Set("sunLight", ToVector(Sun));
        program.Set("skyLight", ToVector(SkyLight));
        program.Set("groundLight", ToVector(GroundLight));
        program.Set("horizonColour", ToVector(Horizon));
        program.Set("zenithColour", ToVector(Zenith));
        program.Set("haze", new Vector2(HazeFrom, 1 / HazeDepth));

        static Vector3 ToVector(Colour colour) => new(colour.R, colour.G, colour.B);
    }

    protected override void WhenShown() => Shown.Add(this);

    protected override void WhenHidden() => Shown.Remove(this);
}
