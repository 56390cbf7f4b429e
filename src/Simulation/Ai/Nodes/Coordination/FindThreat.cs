namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;
using Kiv;

/// <summary>
/// An own building against which more enemies march than it holds, with the neighbours that can still help.
/// </summary>
public sealed class FindThreat : TogetherNode
{
    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources => Search(agent.Value!, OnTheWay(core.Value!, agent.Value!.player.IsEnemy), sources));
    }

    private static GameBuild? Search(AiInfo agent, OrderedDictionary<GameBuild, int> onTheWay, List<GameBuild> sources)
    {
        foreach (var (build, force) in onTheWay)
        {
            if (build.GetAccountId() != agent.id || force < ForceAgainst(build))
                continue;
            sources.AddRange(FindNear(build, agent.player, 1).Where(helper => !onTheWay.ContainsKey(helper)));
            if (sources.Count > 0)
                return build;
        }
        return null;
    }
}
