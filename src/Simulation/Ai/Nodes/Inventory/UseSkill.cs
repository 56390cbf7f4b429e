namespace Flowgrid.Nodes;

using Game;
using Game.AiScript;
using Game.Defines;

/// <summary>Uses the character's skill as soon as it is ready.</summary>
public sealed class UseSkill : InventoryNode
{
    protected override bool Act()
    {
        if (Tables.GetDirect(Tables.GetCharacter(Player.account.characterId)?.DirectId ?? 0) is not { } direct)
            return false;
        var situation = Situation();
        var target = AiDirectUsageTools.IsEnemyOriented(AiDirectUsageTools.Classify(direct))
            ? situation.FindNearestEnemyBuild()
            : situation.FindStrongestFrontBuild() ?? situation.FindStrongestBuild();
        if (target is null || DirectAim.At(Core, Player, direct, target) is not var (dataType, place))
            return false;
        return Do(GameAction.UseSkill, direct.Id, dataType, place);
    }
}
