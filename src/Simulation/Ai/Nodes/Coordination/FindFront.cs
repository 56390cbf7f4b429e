namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;
using Kiv;

/// <summary>The next own building at the front that has room for more, counted in roads through own land.</summary>
public sealed class FindFront : TargetNode
{
    protected internal override void RegisterPorts()
    {
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(build =>
        {
            OrderedDictionary<GameBuild, int>? onTheWay = null;
            var identity = build.GetIdentity();
            _target = build.Nearest(next => next.GetIdentity() == identity, NeedsTroops);
            return _target is not null;

            bool NeedsTroops(GameBuild front)
            {
                if (front.Troops >= front.Room || !front.HasEnemy)
                    return false;
                onTheWay ??= TogetherNode.OnTheWay(core.Value!, Agent.player.IsSelf);
                return front.Troops + onTheWay.GetValueOrDefault(front) < front.Room;
            }
        });
    }
}
