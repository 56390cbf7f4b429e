/*
 * Steps the stage by tenths of a second and checks movement against numbers worked out by hand.
 * Agents are read by position, tweens by the texts their callbacks leave in Seen, which Told hands
 * over and empties, and curves by value.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

public class MotionTests : StageTest
{
    [Fact]
    public void AnAgentWalksToItsDestinationOverTheGround()
    {
        // The ramp rises 0.5 for 1 of X, so the height must be half of X. Two seconds at speed 2
        // are 4 units along the slope, or 3.58 of X.
        using var ground = Floors.Show(new(), Floors.Ramp(new(-1, -0.5f, -1), new(11, 5.5f, 1)));
        var agent = new SceneObject("troop").Add<CrowdAgent>();
        agent.speed = 2;
        Assert.True(agent.IsStopped);
        agent.Destination = new(10, 5, 0);
        Step(20);
        Assert.InRange(agent.SceneObject.Position.X, 3, 4);
        Assert.Equal(
            (agent.SceneObject.Position.X / 2, 90f),
            (agent.SceneObject.Position.Y, agent.SceneObject.Angles.Y)
        );
        agent.IsStopped = true;
        var stood = agent.SceneObject.Position;
        Step(5);
        Assert.Equal(stood, agent.SceneObject.Position);
        agent.IsStopped = false;
        agent.stoppingDistance = 1;
        Step(60);
        Assert.True(agent.IsStopped);
        // The stopping distance counts on the flat: 1 along the slope would end near 9.1.
        Assert.Equal(9, agent.SceneObject.Position.X, 0.001f);

        agent.IsStopped = true;
        agent.SceneObject.Active = false; // back to the pool
        agent.SceneObject.Active = true;
        agent.Destination = new(0, 0, 0);
        Step(5);
        Assert.False(agent.IsStopped);
    }

    [Fact]
    public void TweensRunPauseLoopAndEndWithTheirObject()
    {
        var panel = new SceneObject("panel");
        Tweens.Play(
            panel,
            new()
            {
                From = 1,
                To = 3,
                Seconds = 0.2f,
                Delay = 0.1f,
                Started = () => Seen.Add("start"),
                Step = value => Seen.Add($"{value:0.0}"),
                Ended = () => Seen.Add("end"),
            }
        );
        Step(2);
        Tweens.Pause(panel);
        Step(2);
        Tweens.Resume(panel);
        Step(3);
        // Paused steps add no value and use up none of the tween's time.
        Assert.Equal(["start", "1.0", "2.0", "3.0", "end"], Told());

        Tweens.Play(
            panel,
            new()
            {
                Seconds = 0.2f,
                Loop = LoopType.pingPong,
                InRealTime = true,
                Step = value => Seen.Add($"{value:0.0}"),
            }
        );
        // With the scale at 0 only real time moves on; the values swing between the default ends 0
        // and 1.
        Stage.Clock.Scale = 0;
        Step(5);
        Assert.Equal(["0.5", "1.0", "0.5", "0.0", "0.5"], Told());
        panel.Destroy();
        Step(2);
        Assert.Empty(Told());
    }

    [Fact]
    public void ACurvePassesItsKeysWithTheirSlopes()
    {
        // The keys are given out of order and must still work by time; outside them the end values
        // hold. With flat slopes 0.1 gives 0.056, where a straight line would give 0.2.
        var curve = new Curve(new(1, 2, 0, 0), new Curve.Key(0, 0, 0, 0), new(2, 0));
        Assert.Equal([0, 0, 1, 2, 0, 0], new[] { -1f, 0, 0.5f, 1, 2, 3 }.Select(curve.At));
        Assert.InRange(curve.At(0.1f), 0.01f, 0.1f);
        Assert.Equal([0, 0.25f, 1], new[] { -1f, 0.25f, 2 }.Select(Curve.Straight.At));
    }
}
