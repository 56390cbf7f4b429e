namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>
/// The origin and the destination of a cast. A caster or a target without a model uses its own position.
/// </summary>
public partial class BaseEngine
{
    private Life?[]? _targets;
    private Vector3[]? _positions;

    public BaseEngine Set(Life? target) => Set([target]);

    public BaseEngine Set(Vector3 position) => Set([position]);

    /// <summary>A target that has no element is null.</summary>
    public BaseEngine Set(Life?[]? targets)
    {
        _targets = targets;
        return this;
    }

    public BaseEngine Set(Vector3[]? positions)
    {
        _positions = positions;
        return this;
    }

    public bool HasPosition => _positions is not null;
    public bool HasTarget => _targets is { Length: > 0 } || _targetChanges.Length > 0;

    protected IReadOnlyList<Life?> Targets => _targets ?? [];

    /// <summary>The first target, or the first that has changes.</summary>
    public Life? GetTarget()
    {
        if (_targets is [var first, ..])
            return first;
        return _targetChanges is [var changed, ..] ? changed.target : null;
    }

    /// <summary>The first position, else where the first target is seen, else the origin.</summary>
    public Vector3 GetPosition()
    {
        if (_positions is [var position, ..])
            return position;
        return _targets is [{ } first, ..] ? first.GetRealPosition() : Vector3.Zero;
    }

    /// <summary>The caster's muzzle.</summary>
    public SceneObject GetOrigin() => Caster.GetCastObject()?.GetOrigin(skill) ?? SceneObject;

    public SceneObject GetOrigin(int index) => Caster.GetCastObject(index)?.GetOrigin(skill) ?? SceneObject;

    /// <summary>The object to hit on the first target.</summary>
    public SceneObject? GetHit() => GetTarget() is { } target ? target.GetHit(Caster) ?? target.GetSceneObject() : null;

    public SceneObject? GetHit(int index) =>
        GetTarget() is { } target ? target.GetHit(index, Caster) ?? target.GetSceneObject() : null;

    public int GetNumber() => Caster.GetNumber();

    public int GetTotal() => Caster.GetTotal();

    public string GetKey() => key;

    /// <summary>
    /// A new effect of the skill below the parent, or below the engine. Null for a skill that shows nothing.
    /// </summary>
    public SceneObject? GetEffect(SceneObject? parent = null)
    {
        if (string.IsNullOrEmpty(skill.effect))
            return null;
        var name = key.Length == 0 ? $"Skill/{skill.effect}" : $"Skill/{skill.effect}/{key}";
        return ObjectService.single.MakeEffect(name, parent ?? SceneObject);
    }

    /// <summary>
    /// The flight time in seconds at a speed in cells per second. It matches the simulation's count, so that the
    /// projectile lands when the hit applies.
    /// </summary>
    public static float CalcGridTime(Vector3 source, Vector3 target, float speed)
    {
        if (speed < 1)
            return 0;
        var from = HexCube.FromPosition(source).ToOffset();
        var to = HexCube.FromPosition(target).ToOffset();
        var (columns, rows) = (to.X - from.X, to.Y - from.Y);
        return MathF.Sqrt(columns * columns + rows * rows) / speed;
    }

    /// <summary>Seconds of flight in a straight line; 0 for a skill without a speed.</summary>
    protected float CalcLineTime(Vector3 source, Vector3 target) =>
        skill.speed > 0 ? Vector3.Distance(source, target) / skill.speed : 0;

    /// <summary>Seconds of flight of a homing shot: the skill's cast time, or what its speed takes.</summary>
    protected float CalcHomingTime(Vector3 source, Vector3 target) =>
        skill.castTime > 0 ? skill.castTime : CalcLineTime(source, target);

    /// <summary>The wanted component of a new effect. An effect without it goes straight back to the pool.</summary>
    protected T? MakeEffect<T>(SceneObject? parent = null)
        where T : class
    {
        var effect = GetEffect(parent);
        var component = effect?.Get<T>();
        if (component is null)
            ObjectService.single.DestroyObj(effect);
        return component;
    }

    protected void LookAt(Vector3 point) => Caster.GetCastObject()?.LookAt(point);
}
