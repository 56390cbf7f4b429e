namespace Kiv;

using System.Numerics;
using Game.Scripts.Helper;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Somebody who lives in a landscape: strolls about home, stops to look around, and has a word with whoever stands near.
/// </summary>
public sealed class Stroller : RandomMoveHelper
{
    private const float TurnRate = 200;

    /// <summary>Two who stand this near to one another talk.</summary>
    private const float Earshot = 0.6f;

    private static readonly string[] People = ["farmer", "maid", "child", "shepherd", "maid"];

    private Quaternion _facing;

    public Vector3 home;

    /// <summary>Degrees by which its ways differ from the others'.</summary>
    public int bearing;

    /// <summary>How far from home it goes.</summary>
    public float range = 2;

    protected override float ArrivalDistance => 0.1f;

    /// <summary>
    /// Lets people stroll about some homes, over ground that is walkable. They come and go with the landscape.
    /// </summary>
    public static void Settle(SceneObject land, IReadOnlyList<Vector3> homes, int number, float size)
    {
        for (var i = 0; i < number; i++)
        {
            var home = homes[i % homes.Count];
            var figure = Templates
                .Find($"models/people/{People[(i * 3 + i / homes.Count) % People.Length]}")!
                .Clone(land);
            figure.LocalScale = new(size);
            figure.Position = home;
            var agent = figure.Add<CrowdAgent>();
            agent.speed = 0.3f * size;
            agent.acceleration = 1;
            agent.angularSpeed = TurnRate;
            agent.radius = 0.14f * size;
            agent.height = 0.4f * size;
            var stroller = figure.Add<Stroller>();
            stroller.randomSeed = i + 1;
            // Random numbers of neighbouring seeds are alike: without this they would all go the same way.
            stroller.bearing = i * 137;
            stroller.home = home;
            stroller.run = "Walk";
            stroller.animator = figure.Get<AnimationPlayer>();
        }
    }

    protected override void EachFrame()
    {
        // Home itself may lie under a roof.
        if (status == RandomMoveStatus.None)
            SceneObject.Position = ChooseTarget();
        base.EachFrame();
        if (status == RandomMoveStatus.Custom)
        {
            var degrees = TurnRate * Stage.Clock.Delta;
            SceneObject.Rotation = Vectors.RotateTowards(SceneObject.Rotation, _facing, degrees);
        }
    }

    /// <summary>A place on open ground: the nearest one to a wood would often be the same.</summary>
    protected override Vector3 ChooseTarget()
    {
        for (var tries = 0; tries < 8; tries++)
        {
            var angle = (bearing + random.Next(0, 360)) * Vectors.ToRadians;
            var distance = range * MathF.Sqrt(random.Next(5, 100) / 100f);
            var target = home + new Vector3(MathF.Sin(angle), 0, MathF.Cos(angle)) * distance;
            if (Ground.FindNearest(target, Agent.radius, out var nearest))
                return nearest;
        }
        return Ground.FindNearest(home, range, out var place) ? place : home;
    }

    protected override void Arrive()
    {
        status = RandomMoveStatus.Custom;
        _facing = SceneObject.Rotation;
        var pause = random.Next(15, 60) / 10f;
        foreach (var other in SceneObject.Parent!.GetFromChildren<Stroller>())
        {
            if (other == this || other.status != RandomMoveStatus.Custom)
                continue;
            var offset = other.SceneObject.Position - SceneObject.Position;
            if (offset.Length() > Earshot)
                continue;
            TalkTo(offset, pause);
            other.TalkTo(-offset, pause + 0.5f);
            return;
        }
        GoOnAfter(pause);
    }

    private void TalkTo(Vector3 offset, float seconds)
    {
        _facing = Vectors.LookRotation(offset with { Y = 0 });
        animator?.SetFlag("Talk", true);
        GoOnAfter(seconds);
    }

    private void GoOnAfter(float seconds)
    {
        CancelCalls(nameof(GoOn));
        CallLater(nameof(GoOn), GoOn, after: seconds);
    }

    private void GoOn()
    {
        animator?.SetFlag("Talk", false);
        status = RandomMoveStatus.Next;
    }
}
