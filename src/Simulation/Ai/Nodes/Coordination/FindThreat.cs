namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>
/// Finds an own building that will fall to its attackers, and the nearest ones that can save it together. If all nearby
/// ones are too weak for that, they stay at home. A capital that a hero or machine has nearly emptied gets whatever they have.
/// </summary>
public sealed class FindThreat : MultiSourceNode
{
    /// <summary>The greatest distance in roads of a building that helps.</summary>
    private const int Roads = 2;

    /// <summary>The share of its troops that each building sends, in percent.</summary>
    public int _share = 60;

    /// <summary>1 to help only the capital.</summary>
    public int _capitals;

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources => Search(agent.Value!.player, core.Value!.GetModule<GameLogicModule>()!, sources));
        AddValueOutput("Pre", () => _share / 100f);
    }

    private GameBuild? Search(GamePlayer player, GameLogicModule logic, List<GameBuild> sources)
    {
        var incoming = TroopQueries.IncomingTroops(logic, player.IsEnemy);
        if (player.baseBuild is GameBuild capital && IsWornDown(capital, logic))
        {
            sources.AddRange(TroopQueries.FindNear(capital, player, Roads).Where(near => !incoming.ContainsKey(near)));
            if (sources.Count > 0)
                return capital;
        }
        foreach (var (build, force) in incoming)
        {
            // Help on its way is not counted: more waves follow, and in trials those who sent just enough lost twice as often.
            var missing = force - TroopQueries.LossesAgainst(build);
            if (!player.IsSelf(build) || missing <= 0 || _capitals == 1 && !TroopQueries.IsCapital(build))
                continue;
            // Help would find no room, and turn back. It comes once the fight has begun.
            if (build.Troops >= build.Capacity)
                continue;
            foreach (var helper in TroopQueries.FindNear(build, player, Roads))
            {
                if (incoming.ContainsKey(helper))
                    continue;
                sources.Add(helper);
                missing -= (int)(helper.Troops * TroopQueries.ShareOf(helper, _share / 100f));
                if (missing <= 0)
                    return build;
            }
            sources.Clear();
        }
        return null;
    }

    /// <summary>
    /// An airship burns everybody inside. Whoever comes after it, be it a single man, must not find the capital empty.
    /// </summary>
    private static bool IsWornDown(GameBuild capital, GameLogicModule logic) =>
        4 * capital.Troops < capital.Capacity
        && (logic.IsBesieged(capital) || TroopQueries.ExpectsHero(capital, logic));
}
