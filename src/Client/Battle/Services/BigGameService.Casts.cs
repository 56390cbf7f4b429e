namespace Kiv;

using Game;
using Game.Defines;
using global::Core.Defines;

public sealed partial class BigGameService
{
    /// <summary>The engine for a reported cast, ready for ignition; null when the local side sees nothing of it.</summary>
    public BaseEngine? MakeEngine(Cast caster, EventMessage message)
    {
        const int HighestTag = 255;
        if (message.Content is not SkillMessage cast || GameCoreManager.single.GetSkill(cast.SkillId) is not { } skill)
            return null;
        if (!Global.ViewShow && !cast.PositionList.Exists(IsSeen))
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
