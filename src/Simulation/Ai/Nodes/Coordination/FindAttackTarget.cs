namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>
/// Finds the adjacent enemy or neutral building with the best value for its cost that nearby buildings can take
/// together.
/// </summary>
public sealed class FindAttackTarget : MultiSourceNode
{
    /// <summary>The greatest distance in roads of a building that joins the attack.</summary>
    public int _roads = 2;

    /// <summary>The force to send, in percent of the force needed.</summary>
    public int _margin = 130;

    /// <summary>The share of its troops that each building sends, in percent.</summary>
    public int _share = 80;

    /// <summary>1 to consider only enemy capitals.</summary>
    public int _capitals;

    /// <summary>1 to consider only sides that have sent nearly all their troops away at once.</summary>
    public int _unguarded;

    /// <summary>1 to consider only what partners are attacking.</summary>
    public int _joint;

    /// <summary>1 to leave the men of the capital at home.</summary>
    public int _garrison;

    private readonly AttackPlanner _planner = new();

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources =>
        {
            // Whoever lives behind partners marches across their land, however far the enemy is.
            var player = agent.Value!.player;
            _planner.Roads = player.buildList.Exists(build => build.HasEnemy) ? _roads : int.MaxValue;
            _planner.Margin = _margin;
            _planner.Share = _share;
            var logic = core.Value!.GetModule<GameLogicModule>()!;
            _planner.IsSource = _garrison == 1 ? source => !TroopQueries.IsCapital(source) : null;
            _planner.IsTarget = Targets(player, logic);
            return _planner.Search(player, logic, sources);
        });
        AddValueOutput("Pre", () => _share / 100f);
    }

    private Func<GameBuild, bool>? Targets(GamePlayer player, GameLogicModule logic)
    {
        if (_capitals == 1)
            return TroopQueries.IsCapital;
        if (_unguarded == 1)
            return target => TroopQueries.IsUnguarded(logic.GetPlayer(target.GetAccountId()));
        if (_joint == 1)
        {
            var attacks = TroopQueries.IncomingTroops(logic, unit => player.IsPartner(unit) && !player.IsSelf(unit));
            return attacks.ContainsKey;
        }
        return null;
    }
}
