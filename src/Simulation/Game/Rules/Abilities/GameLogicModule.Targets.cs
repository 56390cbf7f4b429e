namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>Target searches of directs, computer players and machines.</summary>
public partial class GameLogicModule
{
    /// <summary>
    /// All around a cell that the direct means: on each cell the building first, then troops on the move.
    /// </summary>
    public IReadOnlyList<CoreData> FindTargets(CoreData self, Vector2Int position, DirectDefine direct)
    {
        var found = new List<CoreData>();
        var builds = direct.ValidTargetType(DefineType.BuildByte);
        var units = direct.ValidTargetType(DefineType.UnitByte);
        foreach (var p in HexCube.DistanceRange(position, direct.Range))
        {
            if (Get(p) is not { } cell)
                continue;
            if (builds && cell.build is { } build && direct.Valid(self, build) && Enough(build))
                return found;
            if (!units)
                continue;
            foreach (var unit in cell.units)
            {
                if (unit.status == GameUnitStatus.Moving && direct.Valid(self, unit) && Enough(unit))
                    return found;
            }
        }
        return found;

        bool Enough(CoreData target)
        {
            found.Add(target);
            return direct.Multi > 0 && found.Count >= direct.Multi;
        }
    }

    /// <summary>A building of some enemy side: its base, or any of its buildings.</summary>
    public GameBuild? FindEnemyBuild(Account account)
    {
        if (pList.Count == 0)
            return null;
        var start = FixedMath.RandomIndex(GameRandom, pList.Count);
        for (var i = 0; i < pList.Count; i++)
        {
            var player = pList[(start + i) % pList.Count];
            if (player.live && player.isTarget && account.IsEnemy(player.account))
                return player.baseBuild ?? Any(player.buildList);
        }
        return null;
    }

    /// <summary>Some building that belongs to nobody.</summary>
    public GameBuild? FindEmptyBuild(Account account)
    {
        if (bList.Count == 0)
            return null;
        var start = FixedMath.RandomIndex(GameRandom, bList.Count);
        for (var i = 0; i < bList.Count; i++)
        {
            if (bList[(start + i) % bList.Count] is var build && build.GetIdentity() == 0)
                return build;
        }

        return null;
    }

    public GameBuild? GetRandomBuild() => Any(bList);

    /// <summary>
    /// The first neighbour of another side. Buildings without owner count only for those who attack by themselves.
    /// </summary>
    public GameBuild? FindEnemy(GameBuild build) =>
        build.Builds.Find(neighbour =>
            neighbour.GetAccountId() != build.GetAccountId()
            && (neighbour.Account is not null || build.AbilityProp.Attr.Voluntary)
        );

    /// <summary>The nearest enemy base; a side without one is where its first building is.</summary>
    public GameBuild? FindEnemyBase(GameBuild build)
    {
        GameBuild? nearest = null;
        var way = float.MaxValue;
        foreach (var player in pList)
        {
            if (!player.live || !player.IsEnemy(build))
                continue;
            if ((player.baseBuild ?? player.buildList.FirstOrDefault()) is not { } goal)
                continue;
            var distance = HexCube.Distance(build.GetPosition(), goal.GetPosition());
            if (distance >= way)
                continue;
            nearest = goal;
            way = distance;
        }
        return nearest;
    }

    public bool HasPath(GameBuild a, GameBuild b, int roadType) =>
        _roadModule.FindPath(a.GetPosition(), b.GetPosition(), roadType).Length > 0;

    private GameBuild? Any(List<GameBuild> builds) =>
        builds.Count == 0 ? null : builds[FixedMath.RandomIndex(GameRandom, builds.Count)];
}
