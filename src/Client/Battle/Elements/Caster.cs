namespace Game.Elements;

using Game.Defines;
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

    /// <summary>The engine for a reported cast, ready for ignition; null when the local side sees nothing of it.</summary>
    static BaseEngine? MakeEngine(Cast caster, EventMessage message)
    {
        const int HighestTag = 255;
        if (message.Content is not SkillMessage cast || GameCoreManager.single.GetSkill(cast.SkillId) is not { } skill)
            return null;
        if (!Global.ViewShow && !cast.PositionList.Exists(BigGameService.single.IsSeen))
            return null;

        var engine = EngineService.single.MakeEngine(caster, skill, Random.Shared.Next(HighestTag));
        engine.Set(cast.PositionList.Select(Cells.OnGround).ToArray());
        // A target may have died of this very cast.
        var targets = Global.MessageToLife(cast.TargetList).OfType<Life>().ToArray();
        if (targets.Length > 0)
            engine.Set(targets);
        return engine;
    }
}

/// <summary>An element that skills hit. Its numbers come with the reports of the rules, not with the hits.</summary>
public interface Target : Life
{
    bool Life.IsLive() => IsExist();
    void Life.OnChange(Cast cast, Change change) => (this as BaseElement)?.Log("OnChange", "value->{0}", change.value);
}
