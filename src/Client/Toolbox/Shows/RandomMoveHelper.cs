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

    private const float ArrivalDistance = 2;

    private SeededRandom _random = null!;
    private Vector3 _target;

    /// <summary>The size of the area, from the origin on.</summary>
    public int x = 5;
    public int y = 5;
    public int randomSeed;
    public AnimationPlayer? animator;

    /// <summary>The animator's flag for running.</summary>
    public string run = "Run Forward";

    public RandomMoveStatus status { get; set; }

    private CrowdAgent Agent => SceneObject.GetOrAdd<CrowdAgent>();

    protected override void WhenCreated() => _random = new(randomSeed);

    protected override void EachFrame()
    {
        switch (status)
        {
            case RandomMoveStatus.None:
                if (Agent.Warp(SceneObject.Position))
                    status = RandomMoveStatus.Next;
                break;
            case RandomMoveStatus.Next:
                _target = new(_random.Next(0, x), 0, _random.Next(0, y));
                Agent.Destination = _target;
                SetRunning(true);
                break;
            // It also stops where no path leads on.
            case RandomMoveStatus.Move
                when Agent.IsStopped || Vector3.Distance(SceneObject.Position, _target) < ArrivalDistance:
                SetRunning(false);
                break;
        }
    }

    private void SetRunning(bool isRunning)
    {
        status = isRunning ? RandomMoveStatus.Move : RandomMoveStatus.Next;
        animator?.SetFlag(run, isRunning);
    }
}
