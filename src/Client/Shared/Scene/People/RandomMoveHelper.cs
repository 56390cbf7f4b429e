namespace Game.Scripts.Helper;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Lets a figure wander from one random place to the next.</summary>
public class RandomMoveHelper : Component
{
    public enum RandomMoveStatus
    {
        None,
        Next,
        Move,

        /// <summary>Other code moves it.</summary>
        Custom,
    }

    protected SeededRandom random { get; private set; } = null!;
    private Vector3 _target;

    /// <summary>The size of the area, from the origin on.</summary>
    public int x = 5;
    public int y = 5;
    public int randomSeed;
    public AnimationPlayer? animator;

    /// <summary>The animator's flag for running.</summary>
    public string run = "Run Forward";

    public RandomMoveStatus status { get; set; }

    /// <summary>It has arrived this near to its target.</summary>
    protected virtual float ArrivalDistance => 2;

    protected CrowdAgent Agent => SceneObject.GetOrAdd<CrowdAgent>();

    protected override void WhenCreated() => random = new(randomSeed);

    protected virtual Vector3 ChooseTarget() => new(random.Next(0, x), 0, random.Next(0, y));

    /// <summary>It stands at its target, or where no path leads on.</summary>
    protected virtual void Arrive() { }

    protected override void EachFrame()
    {
        switch (status)
        {
            case RandomMoveStatus.None:
                if (Agent.Warp(SceneObject.Position))
                    status = RandomMoveStatus.Next;
                break;
            case RandomMoveStatus.Next:
                _target = ChooseTarget();
                Agent.Destination = _target;
                SetRunning(true);
                break;
            case RandomMoveStatus.Move
                when Agent.IsStopped || Vector3.Distance(SceneObject.Position, _target) < ArrivalDistance:
                SetRunning(false);
                Arrive();
                break;
        }
    }

    private void SetRunning(bool isRunning)
    {
        status = isRunning ? RandomMoveStatus.Move : RandomMoveStatus.Next;
        animator?.SetFlag(run, isRunning);
    }
}
