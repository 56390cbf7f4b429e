/*
 * Spreads a number of small elements evenly around a point and animates each one on its own
 * timers. Spawn picks a direction and a distance for each dot, then SpawnDot appends it to the
 * parent, moves it on every tick and removes it when its life is over. No state is kept between
 * bursts, so they may overlap; Config holds the tuning and Between supplies the random spread.
 */
namespace project.core.view.elements;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>A short burst of dots that fly apart, shrink and fade.</summary>
public static class ParticleBurst
{
    private const float AngleJitter = 15;

    /// <summary>At a low frame rate a dot is cut off this many milliseconds after it should have ended.</summary>
    private const int Grace = 100;

    private static readonly Config _default = new();

    /// <summary>Bursts at a point in the coordinates of the parent.</summary>
    public static void Spawn(Element parent, float cx, float cy, Config? cfg = null)
    {
        cfg ??= _default;
        for (var i = 0; i < cfg.Count; i++)
        {
            // With 6 dots the base angles are 60 degrees apart, so a jitter of up to 15 either way
            // leaves neighbours at least 30 apart. A Count of 0 never gets here to divide.
            var angle = float.DegreesToRadians(360f / cfg.Count * i + Between(-AngleJitter, AngleJitter));
            var direction = new Vector2(MathF.Cos(angle), MathF.Sin(angle));
            SpawnDot(parent, new Vector2(cx, cy), direction * Between(cfg.MinSpeed, cfg.MaxSpeed), cfg);
        }
    }

    private static void SpawnDot(Element parent, Vector2 centre, Vector2 path, Config cfg)
    {
        var side = Between(cfg.MinSize, cfg.MaxSize);
        var turn = Between(-cfg.RotateSpeed, cfg.RotateSpeed);
        var dot = parent.Append(new Element { TakesPointer = false }, cfg.StyleClass);
        dot.Style.Position = Position.Absolute;
        dot.Style.Width = side;
        dot.Style.Height = side;
        dot.Style.Left = centre.X - side / 2;
        dot.Style.Top = centre.Y - side / 2;
        dot.Style.BackgroundTint = cfg.Color;

        // Adds up nominal ticks, not real time, so late ticks stretch the animation; the After
        // below bounds that.
        var elapsed = 0;
        dot.Every(
            ViewTools.TickInterval,
            () =>
            {
                elapsed += ViewTools.TickInterval;
                var t = Math.Min(1, (float)elapsed / cfg.Duration);
                dot.Style.Translate = (path.X * t, path.Y * t);
                // The square keeps the dot visible for longer: halfway through, its opacity is
                // still 0.75 while its scale is already 0.6.
                dot.Style.Opacity = 1 - t * t;
                dot.Style.Scale = new Vector2(1 - 0.8f * t);
                dot.Style.Rotate = turn * t;
                if (elapsed >= cfg.Duration)
                    dot.Remove();
            }
        );
        dot.After(cfg.Duration + Grace, dot.Remove);
    }

    private static float Between(float least, float most) => float.Lerp(least, most, Random.Shared.NextSingle());

    public sealed record Config
    {
        public int Count { get; init; } = 6;

        /// <summary>A dot's life in milliseconds. The speeds are distances and degrees over that life.</summary>
        public int Duration { get; init; } = 450;
        public float MinSpeed { get; init; } = 40;
        public float MaxSpeed { get; init; } = 90;
        public float MinSize { get; init; } = 8;
        public float MaxSize { get; init; } = 14;
        public float RotateSpeed { get; init; } = 300;
        public Colour Color { get; init; } = Colour.White;
        public string StyleClass { get; init; } = "particle-burst-dot";
    }
}
