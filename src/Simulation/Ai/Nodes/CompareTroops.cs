namespace Flowgrid.Nodes;

using Game;
using Hexmarch.Flow;

/// <summary>Whether the player has more troops than any enemy.</summary>
public sealed class CompareTroops : FlowNode
{
    /// <summary>The least that counts as more, in percent of the strongest enemy's.</summary>
    public int _percent = 100;

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        var stronger = AddFlowOutput("Stronger");
        var weaker = AddFlowOutput("Weaker");
        AddFlowInput(() =>
        {
            var player = agent.Value!.player;
            var enemies = core.Value!.GetModule<GameLogicModule>()!
                .PlayerList.Where(other => other is { live: true, isPlayer: true } && player.IsEnemy(other.account));
            var most = enemies.Select(enemy => enemy.GetNumber()).DefaultIfEmpty().Max();
            (100L * player.GetNumber() >= (long)_percent * most ? stronger : weaker).Call();
        });
    }
}
