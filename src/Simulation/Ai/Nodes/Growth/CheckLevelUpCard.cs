namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>A new level of the player allows a new card.</summary>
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
            var choices =
                agent.Value?.player is { } player
                && player.account.cardList.Count < player.level
                && core.Value is { } match
                    ? match.GetModule<GamePlayerModule>()?.GetAiLevelUpCard(player, match.RunRandom)
                    : null;
            if (choices is not { Length: > 0 })
            {
                cannot.Call();
                return;
            }
            _selectedCardId = choices[FixedMath.RandomIndex(core.Value!.RunRandom, choices.Length)];
            can.Call();
        });
    }
}
