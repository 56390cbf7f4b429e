/*
 * Searches outward from a building through buildings of the same identity and keeps the first that
 * NeedsTroops accepts in _target, or null, which makes the search fail.
 */
namespace Flowgrid.Nodes;

using Game;
using Game.Basics;

/// <summary>Finds the nearest own front building that is not full, by roads through own territory.</summary>
public sealed class FindFront : TargetNode
{
    protected internal override void RegisterPorts()
    {
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(build =>
        {
            // Counted at most once per search, and only when a front with room turns up; a new
            // search counts afresh.
            OrderedDictionary<GameBuild, int>? incoming = null;
            var identity = build.GetIdentity();
            _target = build.Nearest(next => next.GetIdentity() == identity, NeedsTroops);
            return _target is not null;

            bool NeedsTroops(GameBuild front)
            {
                if (front.Troops >= front.Capacity || !front.HasEnemy)
                    return false;
                incoming ??= TroopQueries.IncomingTroops(
                    core.Value!.GetModule<GameLogicModule>()!,
                    Agent.player.IsSelf
                );
                // Troops on the march count as arrived: 30 present and 20 coming fill a capacity
                // of 50, so the search goes on.
                return front.Troops + incoming.GetValueOrDefault(front) < front.Capacity;
            }
        });
    }
}
