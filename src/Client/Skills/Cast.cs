namespace Kiv;

using global::Core.Defines;

/// <summary>The caster of a skill, as its engine sees it.</summary>
public interface Cast : RealObject
{
    float GetCastTime(SkillDefine skill);
    float GetCoolTime(SkillDefine skill);
    float GetCastRadius();

    /// <summary>Whether the cast may go ahead.</summary>
    bool OnInspect(SkillDefine skill, int time);

    /// <summary>Pays for the cast.</summary>
    void OnConsume(SkillDefine skill, int time);
    bool OnCheckChange(Change change);
    CastSkin? GetCastObject();

    /// <summary>The model of one of the caster's shooters.</summary>
    CastSkin? GetCastObject(int index);
}
