/*
 * Starts a development server inside the test, connects the client to it and logs in as a guest
 * before the test's own code runs. The server must be up first, because the hub needs its port.
 * Nothing advances on its own while a test waits, so Until and Answer step the frames themselves.
 */
namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Runtime.CompilerServices;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Client = Kiv.Halvex.Client;

/// <summary>The program without a window, logged in as a guest on development servers of its own.</summary>
public abstract class OnlineShellTest : ShellTest
{
    /// <summary>Only so that a broken test ends.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(120);

    private readonly OnlineHub _hub;

    protected OnlineShellTest()
    {
        // Longer than Patience, so a slow test is not cut off by the server's own time limits.
        var never = TimeSpan.FromHours(1);
        var sockets = new SocketOptions { SilentLink = never, SessionWithoutLink = never };
        Server = DevelopmentServer.Start(new(Folder.At("servers")) { Sockets = sockets });
        SharedMaps = Server.AddAreas();
        _hub = LogIn(Server.EndPoint.Port);
    }

    protected DevelopmentServer Server { get; }
    private protected SharedMaps SharedMaps { get; }
    protected static string OwnId => AuthConnect.player.UserId;

    /// <summary>Steps frames while it waits.</summary>
    public static void Until(Func<bool> holds, [CallerArgumentExpression(nameof(holds))] string what = "")
    {
        // Patience is measured in real time, while each turn steps 0.02 seconds of game time.
        for (var waited = Stopwatch.StartNew(); !holds(); Thread.Sleep(1))
        {
            Assert.True(waited.Elapsed < Patience, $"Waited in vain for {what}");
            Stage.Step(0.02f);
        }
    }

    /// <summary>Waits for a callback, on whichever thread it comes.</summary>
    public static T Answer<T>(Action<Action<T>> ask)
    {
        var answer = new TaskCompletionSource<T>();
        // Only the first value counts; a repeated callback is ignored and does not throw.
        ask(value => answer.TrySetResult(value));
        Until(() => answer.Task.IsCompleted);
        return answer.Task.Result;
    }

    public override void Dispose()
    {
        // The client goes first and gets frames to finish closing while its server still runs.
        _hub.Dispose();
        Run();
        Server.Dispose();
        base.Dispose();
    }

    internal static OnlineHub LogIn(int port)
    {
        var hub = new OnlineHub(port);
        Client.Connect();
        Assert.True(Answer<bool>(AuthConnect.App));
        Assert.NotNull(Answer<GamePlayer?>(AuthConnect.Guest));
        return hub;
    }
}
