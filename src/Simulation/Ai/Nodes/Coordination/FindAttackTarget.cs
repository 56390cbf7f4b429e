namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Kiv;

/// <summary>
/// Finds the adjacent enemy or neutral building with the best value for its cost that nearby buildings can take
/// together.
/// </summary>
public sealed class FindAttackTarget : MultiSourceNode
{
    /// <summary>The marching time in milliseconds per cell of straight distance, allowing for winding roads.</summary>
    private const int MillisecondsPerCell = 1700;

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

    /// <summary>Each side's attack strength in percent, as last seen on its marching troops.</summary>
    private readonly Dictionary<int, int> _strengths = [];

    private GamePlayer _player = null!;
    private GameLogicModule _logic = null!;
    private OrderedDictionary<GameBuild, int>? _incoming;
    private int _strength;

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources =>
        {
            _player = agent.Value!.player;
            _logic = core.Value!.GetModule<GameLogicModule>()!;
            _incoming = null;
            return Search(sources);
        });
        AddValueOutput("Pre", () => _share / 100f);
    }

    /// <summary>The target, and the buildings that attack it in <c>sources</c>. Null if nothing can be taken.</summary>
    private GameBuild? Search(List<GameBuild> sources)
    {
        // Whoever lives behind partners marches across their land, however far the enemy is.
        var roads = _player.buildList.Exists(build => build.HasEnemy) ? _roads : int.MaxValue;
        var isTarget = TargetFilter();
        GameBuild? best = null;
        var bestScore = int.MaxValue;
        var seen = new HashSet<GameBuild>();
        List<GameBuild> chosen = [];
        foreach (var own in _logic.BuildList)
        {
            if (!TroopQueries.IsOpen(own, _player))
                continue;
            foreach (var target in own.Builds)
            {
                if (TroopQueries.IsOpen(target, _player) || _player.IsPartner(target))
                    continue;
                if (isTarget?.Invoke(target) == false || !seen.Add(target))
                    continue;
                if (ChooseSources(target, roads, bestScore, chosen) is not { } score)
                    continue;
                best = target;
                bestScore = score;
                sources.Clear();
                sources.AddRange(chosen);
            }
        }

        return best;
    }

    /// <summary>Only these buildings are attacked; null for all.</summary>
    private Func<GameBuild, bool>? TargetFilter()
    {
        if (_capitals == 1)
            return TroopQueries.IsCapital;
        if (_unguarded == 1)
            return target => TroopQueries.IsUnguarded(_logic.GetPlayer(target.GetAccountId()));
        if (_joint == 1)
        {
            var attacks = TroopQueries.IncomingTroops(_logic, unit => _player.IsPartner(unit) && !_player.IsSelf(unit));
            return attacks.ContainsKey;
        }
        return null;
    }

    /// <summary>
    /// Takes as many buildings as are needed, nearest first, allowing for the target's growth during the march. Returns
    /// the cost less the worth. Null if they are too weak, if enough troops are already on their way, or if the result
    /// is no better than <c>bestScore</c>.
    /// </summary>
    private int? ChooseSources(GameBuild target, int roads, int bestScore, List<GameBuild> sources)
    {
        var worth = Worth(target);
        var force = ForceAgainst(target, 0);
        if (force - worth >= bestScore)
            return null;

        var sent = 0;
        var distance = 0;
        sources.Clear();
        target.Around(next => TroopQueries.IsOpen(next, _player), roads, IsEnoughWith);
        if (force < 1 || sent < force || force - worth >= bestScore)
            return null;
        // Attack a target that costs more than it is worth only when the sources are nearly full.
        return force > worth && !AreNearlyFull(sources) ? null : force - worth;

        bool IsEnoughWith(GameBuild source)
        {
            if (!CanSend(source))
                return false;
            sources.Add(source);
            sent += (int)(TroopsIn(source) * TroopQueries.ShareOf(source, _share / 100f));
            distance = Math.Max(distance, (int)HexCube.Distance(source.GetPosition(), target.GetPosition()));
            force = ForceAgainst(target, distance * MillisecondsPerCell / 1000);
            return sent >= force || force - worth >= bestScore;
        }
    }

    private bool CanSend(GameBuild source)
    {
        var isCapital = TroopQueries.IsCapital(source);
        if (isCapital && _garrison == 1)
            return false;
        // Troops that stay with a partner have no home to guard, so they can always go.
        return _player.IsSelf(source)
            ? TroopQueries.CanSpare(source) && !(isCapital && _logic.IsBesieged(source))
            : TroopsIn(source) >= TroopQueries.FewestToSend;
    }

    private int TroopsIn(GameBuild source) => GameLogicModule.TroopsOf(_player.account, source);

    /// <summary>The troops to send so that the target falls after some seconds, less those on their way.</summary>
    private int ForceAgainst(GameBuild target, int seconds)
    {
        if (_incoming is null)
        {
            _incoming = TroopQueries.IncomingTroops(_logic, _player.IsPartner);
            _strength = Strength();
        }
        var losses = TroopQueries.LossesAgainst(target, seconds, _logic.GetProductionAccelBonus());
        var needed = (losses + 1) * _margin / _strength;
        // An empty building is not taken already: somebody must go there.
        return Math.Max(1, needed) - _incoming.GetValueOrDefault(target);
    }

    private int Strength()
    {
        if (
            _logic.UnitList.FirstOrDefault(unit => unit.live && unit.UnitCategory == 0 && _player.IsSelf(unit)) is
            { AbilityProp.Attr: var troops }
        )
        {
            _strengths[_player.id] = 100 + troops.Attack + troops.BreakAttack;
        }

        return _strengths.GetValueOrDefault(_player.id, 100);
    }

    private bool AreNearlyFull(List<GameBuild> builds)
    {
        GameBuild[] own = [.. builds.Where(_player.IsSelf)];
        return 5 * own.Sum(build => build.Troops) >= 4 * own.Sum(build => build.Capacity);
    }

    /// <summary>
    /// A building's value in troops: its production per minute, doubled if an enemy loses it. Taking a capital defeats
    /// its owner.
    /// </summary>
    private static int Worth(GameBuild build) =>
        TroopQueries.Growth(build) * (build.GetIdentity() != 0 ? 2 : 1)
        + (build.AbilityProp.Attr.MachineType > 0 ? 15 : 10)
        + (TroopQueries.IsCapital(build) ? 200 : 0);
}
