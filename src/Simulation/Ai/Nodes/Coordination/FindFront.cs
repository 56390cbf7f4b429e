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
            var onTheWay = TogetherNode.OnTheWay(core.Value!, Agent.player.IsSelf);
            _target = build
                .Around(next => next.GetIdentity() == build.GetIdentity())
                .Select(near => near.Build)
                .FirstOrDefault(front =>
                    front.HasEnemy && front.Troops + onTheWay.GetValueOrDefault(front) < front.Room
                );
            return _target is not null;
        });
    }
}
