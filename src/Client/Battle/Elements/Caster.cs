namespace Game.Elements;

using global::Core.Defines;
using Kiv;

/// <summary>An element that shows skills. The rules have decided the cast already, so nothing here can refuse or cost.</summary>
public interface Caster : Cast
{
    float Cast.GetCastTime(SkillDefine skill) => 0;
    float Cast.GetCoolTime(SkillDefine skill) => 0;
    float Cast.GetCastRadius() => 0;
    bool Cast.OnInspect(SkillDefine skill, int time) => true;
    void Cast.OnConsume(SkillDefine skill, int time) { }
    bool Cast.OnCheckChange(Change change) => true;
}

/// <summary>An element that skills hit. Its numbers come with the reports of the rules, not with the hits.</summary>
public interface Target : Life
{
    bool Life.IsLive() => IsExist();
    void Life.OnChange(Cast cast, Change change) => (this as BaseElement)?.Log("OnChange", "value->{0}", change.value);
}
