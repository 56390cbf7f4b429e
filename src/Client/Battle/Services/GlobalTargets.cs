namespace Game;

using global::Core.Defines;
using Kiv;

/// <summary>What <see cref="Global"/> offers only where there is a battle view.</summary>
public static class GlobalTargets
{
    extension(Global)
    {
        /// <summary>The element of each target; null for one that is no building or troop, or is not shown.</summary>
        public static Life?[] MessageToLife(IEnumerable<CoreData> list) =>
            [.. list.Select(BigGameService.single.FindTarget)];
    }
}
