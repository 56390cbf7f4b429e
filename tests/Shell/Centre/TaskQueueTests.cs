/*
 * Exercises the shared work queue of ProjectUpdateManager: posted work, messages for the current
 * page, timers and the news of lost links. A test queues something, then calls Run, and only there
 * are the effects expected. The callbacks append short texts to _seen, so one list shows both what
 * ran and in which order.
 */
namespace Hexmarch.Tests;

using Kiv;

public sealed class TaskQueueTests : ShellTest
{
    private static readonly ProjectUpdateManager Queue = ProjectUpdateManager.single;
    private readonly List<string> _seen = [];

    [Fact]
    public void WorkOfAllThreadsRunsInOrderOnTheMainOneAndAFailureDelaysTheRest()
    {
        // _seen is a plain list without a lock, so 300 entries with the one thread id hold only if
        // the queue runs the callbacks one by one on the thread that called Run.
        Parallel.For(0, 300, _ => Queue.Post(() => _seen.Add(Environment.CurrentManagedThreadId.ToString())));
        Run();
        Assert.Equal(Enumerable.Repeat(Environment.CurrentManagedThreadId.ToString(), 300), _seen);

        _seen.Clear();
        Queue.Post(() =>
        {
            _seen.Add("a");
            Queue.Post(() => _seen.Add("d"));
        });
        // The exception ends the first Run after "a". The next Run goes on with "c" and then "d",
        // which was queued last because it was posted while "a" ran.
        Queue.Post(() => throw new InvalidOperationException("oh"));
        Queue.Post(() => _seen.Add("c"));
        using var log = new LogCapture();
        Run();
        Assert.Equal(["a"], _seen);
        Run();
        Assert.Equal(["a", "c", "d"], _seen);
        Assert.Single(log.Lines);
        Errors.Expect("InvalidOperationException: oh");
    }

    [Fact]
    public void NewsReachThePageThatIsShownWhenTheirTurnComes()
    {
        // This message is sent and run through before the page exists, so "late" must not turn up.
        Queue.Send(SystemMessage.ConnectSuccess);
        Run();
        var page = new BasePage();
        page.Receive(SystemMessage.ConnectSuccess, () => _seen.Add("late"));
        page.Receive(SystemMessage.LoadingScene, (int step) => _seen.Add($"int {step}"));
        page.Receive(SystemMessage.LoadingScene, (float part) => _seen.Add($"float {part}"));
        Queue.Send(SystemMessage.LoadingScene, 0);
        Queue.Send(SystemMessage.LoadingScene, 0.5f);
        Project.SetPage(page);
        Run();
        Assert.Equal(["int 0", "float 0.5"], _seen);

        var timer = Queue.GlobalLoop(0.3f, () => _seen.Add("tick"));
        Run(5);
        // Queue is static, so a timer left running would outlive the test.
        timer.Stop();
        Assert.Equal("tick", _seen[^1]);
    }

    /// <summary>"1" and "2": the link is lost; "+1" it is back, "-2" it is not.</summary>
    [Theory]
    [InlineData("1 -1 -1", "lost failed")]
    [InlineData("1 +1", "lost back")]
    [InlineData("1 2 +1 -2", "lost failed")]
    [InlineData("1 2 -1 +2 +1", "lost back")]
    [InlineData("1 -1 1 +1", "lost failed lost back")]
    [InlineData("2 +2", "lost back")]
    [InlineData("3 +3", "")]
    public void ThePageHearsOfALostConnectionOnceAndOfItsEndOnce(string news, string heard)
    {
        var page = new BasePage();
        page.Receive(SystemMessage.Reconnecting, () => _seen.Add("lost"));
        page.Receive(SystemMessage.ReconnectSuccess, () => _seen.Add("back"));
        page.Receive(SystemMessage.ReconnectFail, () => _seen.Add("failed"));
        Project.SetPage(page);
        Queue.UpdateClient(true);
        foreach (var one in news.Split(' '))
        {
            // "2" reports link 2 as lost, "-1" passes link 1 with false. In "1 2 +1 -2" the second
            // loss adds no "lost", "+1" gives no "back" while link 2 is still down, and "-2"
            // decides on "failed".
            if (one.Length == 1)
                Queue.ReconnectClient(one[0] - '0');
            else
                Queue.ReconnectClient(one[1] - '0', one[0] == '+');
            Run();
        }
        Assert.Equal(heard, string.Join(' ', _seen));
    }
}
