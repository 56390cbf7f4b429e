namespace project.game.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>A value over a phase from 0 to 1, linear between its keys. The last value holds after the last key.</summary>
internal sealed class Keyframes(params (float Phase, float Value)[] keys)
{
    public float At(float phase)
    {
        for (var i = 1; i < keys.Length; i++)
        {
            var from = keys[i - 1];
            var to = keys[i];
            if (phase < to.Phase)
                return float.Lerp(from.Value, to.Value, Math.Max(0, phase - from.Phase) / (to.Phase - from.Phase));
        }
        return keys[^1].Value;
    }

    /// <summary>Scales the element through the keys once, and then gives its scale back to the style sheet.</summary>
    public void Bounce(Element element, int milliseconds) =>
        element.Animate(
            0,
            1,
            milliseconds,
            phase => element.Style.Scale = new Vector2(At(phase)),
            EaseType.linear,
            () => element.Style.Scale = null
        );
}

/// <summary>The motion of an emblem that pops up in the middle of the screen and then flies to its place.</summary>
internal static class EmblemFlight
{
    private const int StartsAt = 800;
    private const int ArrivesAt = 1100;
    public const int PopTime = 400;

    /// <summary>Where it pops up, as a share of the screen.</summary>
    public static readonly Vector2 Origin = new(0.5f, 0.35f);

    private static readonly Keyframes Settle = new((0, 1.8f), (0.25f, 0.85f), (0.5f, 1.2f), (0.75f, 1));

    /// <summary>The milliseconds that one tick counts: the flight follows the game's speed.</summary>
    public static float Tick => ViewTools.TickInterval * Stage.Clock.Scale;

    /// <summary>Counts the time of one flight.</summary>
    /// <param name="show">places the emblem for the milliseconds that have passed</param>
    public static void Fly(this Element emblem, Action<float> show, Action arrive)
    {
        var elapsed = 0f;
        TimedCall flight = null!;
        flight = emblem.Every(
            ViewTools.TickInterval,
            () =>
            {
                elapsed += Tick;
                show(elapsed);
                if (elapsed < ArrivesAt)
                    return;
                flight.Stop();
                arrive();
            }
        );
    }

    /// <summary>Its scale until the flight starts.</summary>
    public static float PopScale(float elapsed)
    {
        if (elapsed > PopTime)
            return Settle.At((elapsed - PopTime) / (StartsAt - PopTime));
        var rest = elapsed / PopTime - 1;
        var eased = 1 + 2.7f * rest * rest * rest + 1.7f * rest * rest;
        return 0.2f + 1.6f * Math.Clamp(eased, 0, 1);
    }

    /// <summary>The share of the way that it has flown.</summary>
    public static float Progress(float elapsed) =>
        MathF.Pow(Math.Clamp((elapsed - StartsAt) / (ArrivesAt - StartsAt), 0, 1), 2);

    /// <summary>The element's middle, in the coordinates of another.</summary>
    public static Vector2 CentreIn(this Element element, Element space) =>
        space.ToLocal(element.ToPanel(element.Size / 2));

    public static void MoveTo(this Element element, Vector2 place)
    {
        element.Style.Left = place.X;
        element.Style.Top = place.Y;
    }
}
