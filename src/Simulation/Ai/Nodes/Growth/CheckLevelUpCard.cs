/*
 * Asks the player module for card choices, draws one at random, keeps it for the "CardId" output
 * and fires "CanLevelUp"; without choices it fires "CannotLevelUp".
 */
namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Picks a card if the player's level allows another one.</summary>
public sealed class CheckLevelUpCard : FlowNode
{
    private int _selectedCardId;

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<Core>("Core");
        var can = AddFlowOutput("CanLevelUp");
        var cannot = AddFlowOutput("CannotLevelUp");
        AddValueOutput("CardId", () => _selectedCardId);
        AddFlowInput(() =>
        {
            var choices = Choices(agent.Value?.player, core.Value);
            if (choices is not { Length: > 0 })
            {
                cannot.Call();
                return;
            }
            // The core can't be null here: without it Choices returns null, and the exit above is
            // taken.
            _selectedCardId = choices[FixedMath.RandomIndex(core.Value!.RunRandom, choices.Length)];
            can.Call();
        });
    }

    private static int[]? Choices(GamePlayer? player, Core? core)
    {
        // At level 3, two cards allow another, three do not.
        if (player is null || core is null || player.account.cardList.Count >= player.level)
            return null;
        return core.GetModule<GamePlayerModule>()?.GetAiLevelUpCard(player, core.RunRandom);
    }
}
