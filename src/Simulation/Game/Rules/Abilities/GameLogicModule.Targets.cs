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
    /// The direct's valid targets in range of a cell. On each cell the building comes first, then moving units.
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
            if (builds && cell.build is { } build && direct.Valid(self, build) && AddAndCheckLimit(build))
                return found;
            if (!units)
                continue;
            foreach (var unit in cell.units)
            {
                if (unit.status == GameUnitStatus.Moving && direct.Valid(self, unit) && AddAndCheckLimit(unit))
                    return found;
            }
        }
        return found;

        bool AddAndCheckLimit(CoreData target)
        {
            found.Add(target);
            return direct.Multi > 0 && found.Count >= direct.Multi;
        }
    }

    /// <summary>The base of a random enemy side, or a random building of it if it has no base.</summary>
    public GameBuild? FindEnemyBuild(Account account)
    {
        if (pList.Count == 0)
            return null;
        var start = FixedMath.RandomIndex(GameRandom, pList.Count);
        for (var i = 0; i < pList.Count; i++)
        {
            var player = pList[(start + i) % pList.Count];
            if (player.live && player.isTarget && account.IsEnemy(player.account))
                return player.baseBuild ?? PickRandom(player.buildList);
        }
        return null;
    }

    /// <summary>A random neutral building.</summary>
    public GameBuild? FindEmptyBuild(Account account)
    {
        if (bList.Count == 0)
            return null;
        var start = FixedMath.RandomIndex(GameRandom, bList.Count);
        for (var i = 0; i < bList.Count; i++)
        {
            var build = bList[(start + i) % bList.Count];
            if (build.GetIdentity() == 0)
                return build;
        }

        return null;
    }

    public GameBuild? GetRandomBuild() => PickRandom(bList);

    /// <summary>
    /// The first neighbour with another owner. Neutral neighbours count only for a building with the Voluntary
    /// attribute.
    /// </summary>
    public GameBuild? FindEnemy(GameBuild build) =>
        build.Builds.Find(neighbour =>
            neighbour.GetAccountId() != build.GetAccountId()
            && (neighbour.Account is not null || build.AbilityProp.Attr.Voluntary)
        );

    /// <summary>The nearest enemy base. For a side without a base, its first building counts.</summary>
    public GameBuild? FindEnemyBase(GameBuild build)
    {
        GameBuild? nearest = null;
        var nearestDistance = float.MaxValue;
        foreach (var player in pList)
        {
            if (!player.live || !player.IsEnemy(build))
                continue;
            if ((player.baseBuild ?? player.buildList.FirstOrDefault()) is not { } goal)
                continue;
            var distance = HexCube.Distance(build.GetPosition(), goal.GetPosition());
            if (distance >= nearestDistance)
                continue;
            nearest = goal;
            nearestDistance = distance;
        }
        return nearest;
    }

    public bool HasPath(GameBuild a, GameBuild b, int roadType) =>
        _roadModule.FindPath(a.GetPosition(), b.GetPosition(), roadType).Length > 0;

    private GameBuild? PickRandom(List<GameBuild> builds) =>
        builds.Count == 0 ? null : builds[FixedMath.RandomIndex(GameRandom, builds.Count)];
}
