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
        public IEnumerable<(GameBuild Build, int Roads)> Around(
            Func<GameBuild, bool> isOpen,
            int farthest = int.MaxValue
        )
        {
            List<(GameBuild Build, int Roads)> found = [(build, 0)];
            HashSet<GameBuild> seen = [build];
            for (var i = 0; i < found.Count; i++)
            {
                var (at, roads) = found[i];
                if (i > 0)
                    yield return (at, roads);
                if (roads >= farthest)
                    continue;
                foreach (var next in at.Builds)
                {
                    if (isOpen(next) && seen.Add(next))
                        found.Add((next, roads + 1));
                }
            }
        }
    }
}
