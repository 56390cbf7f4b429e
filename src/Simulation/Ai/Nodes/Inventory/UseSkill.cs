namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.AiScript;
using Game.Basics;
using Game.Defines;

/// <summary>Uses the character's skill as soon as it is ready and somebody gains by it.</summary>
public sealed class UseSkill : InventoryNode
{
    protected override bool Act()
    {
        if (
            Tables.GetDirect(Tables.GetCharacter(Player.account.characterId)?.DirectId ?? 0) is not { } direct
            || !Logic.Centre.CanExecuteDirect(direct, Player.baseBuild)
        )
        {
            return false;
        }
        return FindAim(direct) is var (dataType, place) && Do(GameAction.UseSkill, direct.Id, dataType, place);
    }

    private (byte DataType, object Place)? FindAim(DirectDefine direct)
    {
        if (direct.ReleaseType == ReleaseType.MapArea)
            return DirectAim.BeforeArmies(Core, Player, direct);
        foreach (var target in TargetsOf(direct))
        {
            if (DirectAim.At(Core, Player, direct, target) is { } aim)
                return aim;
        }
        return null;
    }

    /// <summary>The buildings that a skill is for, the best first.</summary>
    private IEnumerable<GameBuild> TargetsOf(DirectDefine direct)
    {
        if (AiDirectUsageTools.IsEnemyOriented(AiDirectUsageTools.Classify(direct)))
            return Situation().NearestEnemies;
        var own = Agent.list.OfType<GameBuild>().Where(build => !build.IsRuined);
        // Walls that rise before anybody comes have fallen when he does.
        if (AddsDefence(direct))
        {
            return own.Where(build => 2 * Logic.CountAttackers(build) > build.Troops)
                .OrderByDescending(Logic.CountAttackers);
        }
        // A changed building has room for more troops, even a full one.
        if (direct.Mode == DirectMode.Custom)
            return own.OrderByDescending(build => build.IsFront).ThenByDescending(build => build.Troops);
        return own.Where(build => !TroopQueries.IsNearlyFull(build))
            .OrderByDescending(build => TroopQueries.Growth(build));
    }

    private bool AddsDefence(DirectDefine direct) =>
        Tables.DefineModule?.Get<BuffDefine>(Logic.Centre.GetDirectBuffId(direct)) is { } buff
        && buff.attrEffect.Any(effect =>
            effect.value > 0 && Tables.DefineModule.GetAttrById(effect.index)?.refInfo.key == GAME_OBJECT_ATTR.Defense
        );
}
