namespace Game.Basics;

using Core.Basics;

/// <summary>Building queries shared by graphs and code agents.</summary>
internal static class BuildingQueries
{
    extension(Build build)
    {
        public int Troops => build.BattleProp.Health;
        public bool IsRuined => build is GameBuild { status: GameBuildStatus.Destroy };
    }

    extension(GameBuild build)
    {
        /// <summary>Troops divided by capacity.</summary>
        public float Fill => (float)build.Troops / build.Capacity;

        /// <summary>
        /// An enemy building with an owner. Neutral buildings can be attacked too, but are no threat.
        /// </summary>
        public bool IsHostile(GameBuild other) => other.GetIdentity() != 0 && build.IsEnemy(other);

        /// <summary>A neighbour can be attacked: it is hostile or neutral.</summary>
        public bool HasEnemy => build.Builds.Exists(build.IsEnemy);

        /// <summary>A neighbour is hostile.</summary>
        public bool IsFront => build.Builds.Exists(build.IsHostile);

        /// <summary>A hostile building is at most two roads away.</summary>
        public bool IsThreatened =>
            build.Builds.Exists(next => build.IsHostile(next) || next.Builds.Exists(build.IsHostile));

        public bool ProducesTroops =>
            build.AbilityProp.Attr is { RecoveryValue: > 0, RecoverySpeedResult: > 0, NotRecovery: false };

        /// <summary>Its machine is built and can be launched.</summary>
        public bool HasMachine => build is { build: true, AbilityProp.Attr.MachineType: >= 1 };

        /// <summary>It cannot be upgraded or converted.</summary>
        public bool IsFixed => build.AbilityProp.Attr is { NotUpgradable: true } or { FixedLevel: true };

        /// <summary>
        /// The buildings up to <c>maxRoads</c> roads away, nearest first. Paths pass only through buildings that
        /// satisfy <c>isOpen</c>. The search ends with the first building that satisfies <c>isLast</c>.
        /// </summary>
        public List<(GameBuild Build, int Roads)> Around(
            Func<GameBuild, bool> isOpen,
            int maxRoads,
            Func<GameBuild, bool>? isLast = null
        ) => Search(build, isOpen, maxRoads, isLast);

        /// <summary>The first building that satisfies <c>isWanted</c>, in the order of <see cref="Around"/>.</summary>
        public GameBuild? Nearest(Func<GameBuild, bool> isOpen, Func<GameBuild, bool> isWanted) =>
            Search(build, isOpen, int.MaxValue, isWanted) is [.., var (last, _)] && isWanted(last) ? last : null;
    }

    /// <summary>
    /// Breadth-first search that stops at the first wanted building. It marks visited buildings instead of allocating a
    /// set, so the predicates must not start another search.
    /// </summary>
    private static List<(GameBuild Build, int Roads)> Search(
        GameBuild start,
        Func<GameBuild, bool> isOpen,
        int maxRoads,
        Func<GameBuild, bool>? isWanted
    )
    {
        var found = new List<(GameBuild Build, int Roads)>(capacity: 8);
        start.LastSearch = found;
        for (var i = -1; i < found.Count; i++)
        {
            var (current, roads) = i < 0 ? (start, 0) : found[i];
            if (roads >= maxRoads)
                break;
            foreach (var next in current.Builds)
            {
                if (next.LastSearch == found)
                    continue;
                next.LastSearch = found;
                if (!isOpen(next))
                    continue;
                found.Add((next, roads + 1));
                if (isWanted?.Invoke(next) == true)
                    return found;
            }
        }
        return found;
    }
}
