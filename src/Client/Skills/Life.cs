namespace Kiv;

using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>
/// The target of a skill, as its engine sees it. Engines only ask where to hit it, and hand it changes and marks.
/// </summary>
public interface Life : RealObject
{
    bool IsLive();
    void Birth() { }
    void Die() { }

    /// <summary>The object that a cast aims at.</summary>
    SceneObject? GetHit(Cast cast);

    /// <summary>The same on one of its models.</summary>
    SceneObject? GetHit(int index, Cast cast);
    void OnSkill(DataObject data, BuffDefine buff, float power, int time) { }
    void OnBuff(DataObject data, BuffDefine buff, int time) { }
    void OnChange(DataObject data, Change change) { }
    void OnChange(Cast cast, Change change);

    /// <summary>Adds 1 or -1 to the number of casts in flight towards this target.</summary>
    void SignChange(Cast cast, SkillDefine skill, int i);
}

/// <summary>A target and the changes that it gets when the skill hits.</summary>
public readonly record struct LifeChange(Life? target, Change[]? changes)
{
    public override string ToString() =>
        changes is null ? "Life Change Empty!" : "Life Change: " + string.Concat<Change>(changes);
}

public readonly record struct HitInfo(Life target, Change change);
