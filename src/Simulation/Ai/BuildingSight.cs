namespace Game.Basics;

using Core.Basics;

/// <summary>A building as computer players of both kinds see it, in the words of their graphs.</summary>
internal static class BuildingSight
{
    extension(Build build)
    {
        public int Troops => build.BattleProp.Health;
        public int Room => build.BattleProp.AllHealth;

        /// <summary>The share of its room that is taken.</summary>
        public float Fill => (float)build.Troops / build.Room;
        public bool IsRuined => build is GameBuild { status: GameBuildStatus.Destroy };
    }

    extension(GameBuild build)
    {
        /// <summary>An enemy that a player leads. Neutral buildings can be attacked too, but are no threat.</summary>
        public bool IsFoe(GameBuild other) => other.GetIdentity() != 0 && build.IsEnemy(other);

        /// <summary>Next door is something to attack.</summary>
        public bool HasEnemy => build.Builds.Exists(build.IsEnemy);

        /// <summary>Another side stands next door.</summary>
        public bool IsFront => build.Builds.Exists(build.IsFoe);

        /// <summary>Another side stands next door or behind the next building.</summary>
        public bool IsThreatened => build.Builds.Exists(next => build.IsFoe(next) || next.Builds.Exists(build.IsFoe));

        /// <summary>Its machine is finished and may leave.</summary>
        public bool HasMachine => build is { build: true, AbilityProp.Attr.MachineType: >= 1 };

        /// <summary>The map keeps it as it is.</summary>
        public bool IsFixed => build.AbilityProp.Attr is { NotUpgradable: true } or { FixedLevel: true };

        /// <summary>
        /// Other buildings by how many roads they are away, the nearest first. The path leads through open ones only.
        /// </summary>
        public List<(GameBuild Build, int Roads)> Around(Func<GameBuild, bool> isOpen, int farthest) =>
            Search(build, isOpen, farthest, isWanted: null);

        /// <summary>The first other building that is wanted, in the order of <see cref="Around"/>.</summary>
        public GameBuild? Nearest(Func<GameBuild, bool> isOpen, Func<GameBuild, bool> isWanted) =>
            Search(build, isOpen, int.MaxValue, isWanted) is [.., var (last, _)] && isWanted(last) ? last : null;
    }

    /// <summary>
    /// Breadth-first, up to the first wanted building. It marks the buildings in place of keeping a set of them, so the
    /// conditions must not start another search.
    /// </summary>
    private static List<(GameBuild Build, int Roads)> Search(
        GameBuild start,
        Func<GameBuild, bool> isOpen,
        int farthest,
        Func<GameBuild, bool>? isWanted
    )
    {
        var found = new List<(GameBuild Build, int Roads)>(capacity: 8);
        start.LastSearch = found;
        for (var i = -1; i < found.Count; i++)
        {
            var (at, roads) = i < 0 ? (start, 0) : found[i];
            if (roads >= farthest)
                break;
            foreach (var next in at.Builds)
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
