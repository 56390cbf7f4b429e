namespace Hexmarch.Title;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Moves a title screen model back and forth along a road, or in a circle.</summary>
public sealed class Wanderer : Component
{
    private const float Speed = 0.45f;

    private Func<float, Vector3> _positionAt = _ => default;
    private float _part;
    private float _seconds = 1;

    /// <param name="start">Initial progress along the route, from 0 to 1.</param>
    public void March(Vector3 from, Vector3 to, float start)
    {
        _part = start;
        _seconds = 2 * Vector3.Distance(from, to) / Speed;
        var beside = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, to - from)) * 0.06f;
        // Each direction keeps to its own side of the road.
        _positionAt = part =>
            part < 0.5f ? Vector3.Lerp(from, to, part * 2) + beside : Vector3.Lerp(to, from, part * 2 - 1) - beside;
    }

    /// <param name="seconds">Duration of one lap; a negative value reverses the direction.</param>
    public void Circle(float radius, float height, float start, float seconds)
    {
        _part = start;
        _seconds = seconds;
        _positionAt = part => new(MathF.Sin(part * MathF.Tau) * radius, height, MathF.Cos(part * MathF.Tau) * radius);
    }

    protected override void WhenStarted() => SceneObject.Get<AnimationPlayer>()?.Play("Walk");

    protected override void EachFrame()
    {
        _part += Stage.Clock.Delta / _seconds;
        _part -= MathF.Floor(_part);
        var now = _positionAt(_part);
        var soon = _positionAt((_part + 0.001f * MathF.Sign(_seconds) + 1) % 1);
        SceneObject.LocalPosition = now;
        SceneObject.LocalAngles = new(0, MathF.Atan2(soon.X - now.X, soon.Z - now.Z) * Vectors.ToDegrees, 0);
    }
}
