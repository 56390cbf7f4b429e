/*
 * Checks what the game does with backend requests and network status when it runs offline:
 * requests fail through their callbacks, and the status panel logs a bad connection.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Examples;

public sealed class BackendHostTests : ShellTest
{
    [Fact]
    public void TheOfflineGameAnswersBackendRequestsInTheNextFrame()
    {
        Start();
        List<string> errors = [];

        Map.CustomLike("1", "do", (_, error) => errors.Add(error));
        Project.Api<Json>(Auth.Online(), Api.AutoResult, (_, error) => errors.Add(error));
        // The callbacks must not run inside the calls; they come with the next frame.
        Assert.Empty(errors);
        Run();

        Assert.Equal(["TIME_OUT", "TIME_OUT"], errors);
    }

    [Fact]
    public void TheNetworkPanelReadsTheStatusOncePerInterval()
    {
        Start();
        using var log = PlatformLog.Capture();
        new SceneObject("Panel").Add<NetworkStatusExample>();

        // Twelve frames of one second give two readings, not twelve.
        Run(frames: 12, seconds: 1);

        Assert.Equal(2, log.Texts.Count(line => line.Contains("Network Status: Quality=Bad")));
    }
}
