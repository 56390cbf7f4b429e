namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>
/// Finds an own building whose attackers outnumber its defence, and the neighbours that can reinforce it.
/// </summary>
public sealed class FindThreat : MultiSourceNode
{
    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources =>
            Search(
                agent.Value!,
                TroopQueries.IncomingTroops(core.Value!.GetModule<GameLogicModule>()!, agent.Value!.player.IsEnemy),
                sources
            )
        );
    }

    private static GameBuild? Search(AiInfo agent, OrderedDictionary<GameBuild, int> incoming, List<GameBuild> sources)
    {
        foreach (var (build, force) in incoming)
        {
            if (build.GetAccountId() != agent.id || force <= TroopQueries.LossesAgainst(build))
                continue;
            sources.AddRange(
                TroopQueries.FindNear(build, agent.player, 1).Where(helper => !incoming.ContainsKey(helper))
            );
            if (sources.Count > 0)
                return build;
        }
        return null;
    }
}
