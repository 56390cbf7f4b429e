/*
 * Checks how GameCenter drives the game: the turns of its managers, its timers, and the notices of
 * pause, focus and links. Teller and Listener report each call through Say into _seen, and Told
 * returns what has come since it was last asked and empties the list. So each expected string
 * covers only the steps since the previous Told, while Count still knows the whole test.
 */
namespace Hexmarch.Tests;

using Game.Defines;
using Hexmarch.Engine;
using Kiv;

public sealed class GameCenterTests : ShellTest
{
    private readonly List<string> _seen = [];

    [Fact]
    public void TheProgramStartsWithoutAWindowAndKnowsItsTables()
    {
        using var log = new LogCapture();
        LogTools.settings.process = true;
        try
        {
            Start();
        }
        finally
        {
            // In a finally, since TestGuard would otherwise also complain about the switch when
            // Start fails.
            LogTools.settings.process = false;
        }
        Assert.Contains("<color=#55FF00>Game start</color>", log.Texts);

        Assert.NotNull(GameCoreManager.single.GetBuild("house"));
        Assert.Empty(GameCoreManager.single.Failures);
    }

    [Fact]
    public void ManagersHaveTheirTurnsInOrderAndAWaitHoldsBackOnlyItsOwnRound()
    {
        // Keeps the waiting round from going on inside SetResult.
        var answer = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        GameCenter.single.RegisterManager(new Teller(this, "a"));
        GameCenter.single.RegisterManager(
            new Teller(this, "b", () => Count("b") == 2 ? answer.Task : Task.CompletedTask)
        );
        GameCenter.single.RegisterManager(new Teller(this, "c"));
        Assert.Equal("a! b! c!", Told());
        Run();
        Assert.Equal("a b c", Told());
        // In its second turn b waits, so c has no turn in this round. The next frame begins a new
        // round, which runs through although this one still hangs.
        Run();
        Assert.Equal("a b", Told());
        Run();
        Assert.Equal("a b c", Told());
        answer.SetResult();
        Run();
        // The frame's own round, and the one that waited.
        Assert.Equal("a b c c", Told());
    }

    [Fact]
    public void AFailureEndsOneRoundOnly()
    {
        GameCenter.single.RegisterManager(
            new Teller(
                this,
                "a",
                () => Count("a") == 1 ? throw new InvalidOperationException("oh") : Task.CompletedTask
            )
        );
        GameCenter.single.RegisterManager(new Teller(this, "b"));
        Told();
        using var log = new LogCapture();
        Run(2);
        Assert.Equal("a a b", Told());
        Assert.Contains("oh", Assert.Single(log.Lines).Text);
        Stage.End();
        Assert.Equal("a. b.", Told());
        // Without this, TestGuard would fail the test for the logged error.
        Errors.Expect("InvalidOperationException: oh");
    }

    /// <summary>Frames of half a second; the timer ticks every 1.9 seconds.</summary>
    [Fact]
    public void ATimerTicksInGameTimeAndTheNewestRunCounts()
    {
        var center = GameCenter.single;
        var timer = center.GlobalLoop(1.9f, () => Say("tick"));
        // The first tick comes with the fourth frame, at 2 s, and the second with the eighth, at 4
        // s. Seven frames therefore hold one tick.
        Run(7, 0.5f);
        Assert.Equal("tick", Told());
        Run(1, 0.5f);
        Assert.Equal("tick", Told());

        // Stopped at once and resumed much later, as the start-up's retry is.
        timer.Stop();
        Run(10, 0.5f);
        // The 5 s while it was stopped do not count: again it takes four frames to the tick.
        timer.Resume();
        Run(3, 0.5f);
        Assert.Equal("", Told());
        Run(1, 0.5f);
        Assert.Equal("tick", Told());

        timer.Stop();
        timer.Resume();
        timer.Restart();
        // Four frames are 2 s, enough for a run of 1.9 s. If one of the earlier runs were still
        // alive, a "tick" would stand among the "fast".
        timer.Restart(0.5f, () => Say("fast"));
        Run(4, 0.5f);
        Assert.Equal("fast fast fast fast", Told());
        // At speed 0 frames go on, but game time and its timers stand still.
        center.ChangeSpeed(0);
        Run(4, 0.5f);
        Assert.Equal("", Told());
        center.RecoverySpeed();
        timer.Stop();

        center.WaitSeconds(1, () => Say("once"));
        center.SceneLoop(0.5f, () => Say("scene"));
        // The second frame ends the wait of 1 s, and "once" comes before the loop's own turn.
        // After ClearLoop the scene's loop is silent.
        Run(2, 0.5f);
        center.ClearLoop();
        Run(4, 0.5f);
        Assert.Equal("scene once scene", Told());
    }

    [Fact]
    public void TheFirstNoticesOfFocusAndRunningAreNoNews()
    {
        var center = GameCenter.single;
        var listener = new Listener(this);
        center.RegisterPause(listener);
        center.RegisterFocus(listener);
        center.RegisterQuit(listener);
        center.RegisterDeepLink(listener);
        App.Step(isFocused: true);
        Assert.Equal("", Told());
        // A suspension is told as a pause and a resume together. Losing the focus is not told,
        // only its return.
        App.NoteSuspension();
        App.Step(isFocused: true);
        App.Step(isFocused: false);
        App.Step(isFocused: true);
        Assert.Equal("pause resume focus", Told());

        // Text that is no link is dropped without a notice. In the real one, "room" is the host
        // and "/5" the path.
        center.OnDeepLinkActivated("no link");
        center.OnDeepLinkActivated("hexmarch://room/5");
        Assert.Equal("room/5", Told());
        center.UnRegisterPause(listener);
        App.NoteSuspension();
        App.Step(isFocused: true);
        Assert.Equal("", Told());
    }

    /// <summary>
    /// Adds what Told has already taken away, so a Teller's work can ask for its turn by number at
    /// any time.
    /// </summary>
    private int Count(string what) => _seen.Count(one => one == what) + _before.GetValueOrDefault(what);

    private readonly Dictionary<string, int> _before = [];

    private void Say(string what) => _seen.Add(what);

    private string Told()
    {
        foreach (var one in _seen)
            _before[one] = _before.GetValueOrDefault(one) + 1;
        var told = string.Join(' ', _seen);
        _seen.Clear();
        return told;
    }

    /// <summary>
    /// Marks its start with "!", its end with "." and a turn with the bare name. The name is said
    /// before the work runs, so Count includes the current turn.
    /// </summary>
    private sealed class Teller(GameCenterTests test, string name, Func<Task>? work = null) : GameManager
    {
        public void OnInit() => test.Say(name + "!");

        public Task OnUpdate()
        {
            test.Say(name);
            return work?.Invoke() ?? Task.CompletedTask;
        }

        public void OnDestroy() => test.Say(name + ".");
    }

    private sealed class Listener(GameCenterTests test) : PauseSystem, FocusSystem, QuitSystem, DeepLinkSystem
    {
        public void OnPause() => test.Say("pause");

        public void OnResume() => test.Say("resume");

        public void OnFocus() => test.Say("focus");

        public void OnQuit() => test.Say("quit");

        public void OnDeepLink(Uri uri) => test.Say(uri.Host + uri.AbsolutePath);
    }
}
