/*
 * Checks the order of everything that happens in a frame, and how scenes come and go. Components,
 * systems and callbacks write a line to StageTest.Seen when they are called. Told returns the
 * lines since it was last called, so an expected list covers just the frames stepped in between.
 * Scenes.Open only asks for a scene: the change is made in the next Step, after Drawing. Objects
 * get their created and shown hooks there, and their started hook in the following frame.
 */
namespace Hexmarch.Tests;

using System.Collections;
using System.Runtime.CompilerServices;
using System.Text;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

public class FrameTests : StageTest
{
    /// <summary>
    /// The test framework makes a new instance for each test, so the scene is added anew here and
    /// cleared in Dispose.
    /// </summary>
    public FrameTests()
    {
        var bundle = new BundleFile();
        bundle.Add(
            "templates/Scenes/first.xml",
            Encoding.UTF8.GetBytes(
                """
                <Scene>
                  <Object Name="a"><Teller /><Object Name="aa"><Teller /></Object></Object>
                  <Object Name="b"><Teller /></Object>
                </Scene>
                """
            )
        );
        Resources.AddBundle(bundle);
    }

    public override void Dispose()
    {
        base.Dispose();
        Resources.Clear();
    }

    [Fact]
    public void AFrameKeepsItsOrderWhateverHappensInIt()
    {
        using var log = new LogCapture();
        Scenes.Open("first", () => Seen.Add("opened"));
        Step();
        // An object gets both hooks before its child gets any, and the callback of Open comes
        // after the whole scene.
        Assert.Equal(["a created", "a shown", "aa created", "aa shown", "b created", "b shown", "opened"], Told());

        // The first Teller is the one of "a". Its frame hook throws from now on, yet the other
        // hooks, its own late one included, must still run.
        Scenes.Find<Teller>()!.fails = "frame";
        // Adds the name of each step to the list, which shows between which steps the hooks fall.
        foreach (var step in Enum.GetValues<FrameStep>())
            Stage.At(step, () => Seen.Add(step.ToString()));
        var world = Stage.World!;
        world.Add(new TellingSystem(world, "simulation"));
        world.Add(new TellingSystem(world, "late simulation"), EntityStep.Late);
        world.Add(new TellingSystem(world, "presentation"), EntityStep.Presentation);
        var worker = new SceneObject("worker").Add<Worker>();
        // Inactive from the start, so none of its hooks run until it is woken.
        var sleeper = new SceneObject("sleeper") { Active = false };
        sleeper.Add<Teller>();
        Step();
        // All started hooks precede the first frame hook. The routine runs up to its first yield
        // inside the worker's started hook, so step 0 appears there, while its delayed call waits
        // for the next frame.
        Assert.Equal(
            [
                "Input",
                "a started",
                "aa started",
                "b started",
                "worker started",
                "worker step 0",
                "a frame",
                "aa frame",
                "b frame",
                "Schedulers",
                "worker awaited",
                "Animations",
                "simulation",
                "late simulation",
                "a late",
                "aa late",
                "b late",
                "presentation",
                "Layout",
                "Drawing",
            ],
            Told()
        );

        // At time scale 0 frames still run: calls without a delay are made, and a new component is started before its
        // update.
        Stage.Clock.Scale = 0;
        // Calls are made after the frame hooks. The sleeper wakes too late for its own in this
        // frame, but is started in time for its late hook.
        worker.CallLater("wake", () => sleeper.Active = true);
        Step();
        Assert.Equal(
            [
                "Input",
                "a frame",
                "aa frame",
                "b frame",
                "worker call",
                "sleeper created",
                "sleeper shown",
                "worker step 1",
                "Schedulers",
                "Animations",
                "simulation",
                "late simulation",
                "sleeper started",
                "a late",
                "aa late",
                "b late",
                "sleeper late",
                "presentation",
                "Layout",
                "Drawing",
            ],
            Told()
        );

        Stage.Clock.Scale = 1;
        Scenes.Open("first");
        // Asked for after Open and before the Step, which is early enough. The worker survives,
        // while the sleeper is destroyed with the scene.
        worker.SceneObject.Persist();
        Step();
        // The old scene goes completely before the new one is created. Within a branch all are
        // hidden before any is destroyed. The tween moves now, half way after 0.1 of its 0.2
        // seconds, since the frame at scale 0 did not count.
        Assert.Equal(
            [
                "Input",
                "a frame",
                "aa frame",
                "b frame",
                "sleeper frame",
                "worker step 2",
                "Schedulers",
                "tween 0.5",
                "Animations",
                "simulation",
                "late simulation",
                "a late",
                "aa late",
                "b late",
                "sleeper late",
                "presentation",
                "Layout",
                "Drawing",
                "a hidden",
                "aa hidden",
                "a destroyed",
                "aa destroyed",
                "b hidden",
                "b destroyed",
                "sleeper hidden",
                "sleeper destroyed",
                "a created",
                "a shown",
                "aa created",
                "aa shown",
                "b created",
                "b shown",
            ],
            Told()
        );
        // One line for each of the three frames. The new "a" has its own Teller, which does not
        // fail.
        Assert.Equal(3, log.Texts.Count(line => line.Contains("Teller of \"a\" failed")));
        Errors.Expect("InvalidOperationException: oh");
    }

    [Fact]
    public void ASceneOpenedAgainLeavesNothingOfTheOldOneBehind()
    {
        var keeper = new SceneObject("keeper").Add<Beacon>();
        keeper.period = 7;
        keeper.SceneObject.Persist();
        var kept = new SceneObject("kept", keeper.SceneObject);
        kept.SetParent(null); // a root beside its keeper, not in the scene that goes
        Scenes.Open("first");
        Step();
        var old = OldScene();
        // Empties the list, which is not looked at in this test.
        Told();

        Scenes.Open("first");
        Step(2);
        // Exactly three tellers: any left from the old scene would be found beside the new ones.
        Assert.Equal(["a", "aa", "b"], Scenes.FindAll<Teller>().Select(teller => teller.SceneObject.Name));
        Assert.Equal((7, "first", true), (Scenes.Find<Beacon>()!.period, Scenes.Current, kept.Exists()));
        // A weak reference does not keep its target, so one still alive afterwards means that
        // something in the engine holds on to the old scene.
        GC.Collect();
        Assert.All(old, reference => Assert.False(reference.IsAlive));

        // Kept apart, so that no local of this method keeps the old scene alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static List<WeakReference> OldScene()
        {
            var tellers = Scenes.FindAll<Teller>();
            // The call and the endless routine are still pending when the scene goes. Both would
            // hold their component if they were not dropped with it.
            tellers[0].CallLater("never", () => { }, after: 1000);
            tellers[1].StartRoutine(Worker.Forever());
            return [.. tellers.Select(teller => new WeakReference(teller)), new(tellers[0].SceneObject)];
        }
    }

    [Fact]
    public void ASceneIsCompleteInItsFirstHookAndGoneAfterItsLast()
    {
        var bundle = new BundleFile();
        bundle.Add(
            "templates/Scenes/pair.xml",
            Encoding.UTF8.GetBytes(
                """
                <Scene>
                  <Object Name="widow"><Neighbour /></Object>
                  <Object Name="man"><Teller /></Object>
                </Scene>
                """
            )
        );
        Resources.AddBundle(bundle);
        // Opening the scene a second time destroys the first one, which brings the last hooks into
        // the list.
        for (var times = 0; times < 2; times++)
        {
            Scenes.Open("pair");
            Step();
        }
        // The widow stands first in the scene and finds the man before his own created hook has
        // run. When she goes she destroys him as well, yet he is hidden and destroyed only once.
        Assert.Equal(
            [
                "widow found man",
                "man created",
                "man shown",
                "man hidden",
                "man destroyed",
                "widow found man",
                "man created",
                "man shown",
            ],
            Told().Where(hook => !hook.EndsWith("started") && !hook.EndsWith("frame") && !hook.EndsWith("late"))
        );
    }

    private sealed class TellingSystem(EntityWorld world, string name) : EntitySystem(world)
    {
        public override void Update() => Seen.Add(name);
    }
}

/// <summary>Finds another object in its first hook, and destroys it in its last.</summary>
public class Neighbour : Component
{
    private Teller? _other;

    protected override void WhenCreated()
    {
        _other = Scenes.Find<Teller>();
        StageTest.Seen.Add($"{SceneObject.Name} found {_other?.SceneObject.Name}");
    }

    /// <summary>
    /// Asks for the destruction of an object that is going with the same scene, and does nothing if
    /// none was found.
    /// </summary>
    protected override void WhenDestroyed() => _other?.SceneObject.Destroy();
}

/// <summary>Starts one of everything that takes time.</summary>
public class Worker : Component
{
    protected override async void WhenStarted()
    {
        Seen("started");
        CallLater("call", () => Seen("call"));
        StartRoutine(Forever());
        StartRoutine(Steps());
        Tweens.Play(SceneObject, new() { Seconds = 0.2f, Step = value => StageTest.Seen.Add($"tween {value:0.0}") });
        // A finished task does not interrupt the method. Only the Yield after it hands the rest
        // over, to be run in the Schedulers step of the same frame.
        await Task.CompletedTask;
        await Task.Yield();
        Seen("awaited");
    }

    /// <summary>
    /// Needs no Worker, so a test can start it on another component.
    /// </summary>
    public static IEnumerator Forever()
    {
        while (true)
            yield return null;
    }

    private IEnumerator Steps()
    {
        // Has no end of its own. Waiting 0 seconds lasts until the next frame, also at time scale
        // 0, so i counts frames.
        for (var i = 0; ; i++)
        {
            Seen($"step {i}");
            yield return Wait.Seconds(0);
        }
    }

    /// <summary>
    /// Hides the list of the same name, which is why the list is reached through StageTest.
    /// </summary>
    private void Seen(string what) => StageTest.Seen.Add($"worker {what}");
}
