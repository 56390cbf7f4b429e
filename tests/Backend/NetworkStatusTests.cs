/*
 * Runs LocalNetworkStatus on echoes that a delegate makes up, so the results do not depend on a
 * real line. One test grades a finished check, the other holds an echo open to see what a second
 * check answers meanwhile.
 */
namespace Hexmarch.Tests;

using System.Net.NetworkInformation;
using Kiv.Network;

public sealed class NetworkStatusTests
{
    [Theory]
    [InlineData(new[] { 9, 9, 9 }, NetworkQuality.Excellent, 0)]
    [InlineData(new[] { 20, 25, 30 }, NetworkQuality.Good, 0)]
    [InlineData(new[] { 20, 30, 40 }, NetworkQuality.Fair, 0)]
    [InlineData(new[] { 100, 100, 100 }, NetworkQuality.Poor, 0)]
    [InlineData(new[] { 1, -1, 1 }, NetworkQuality.Bad, 1)]
    [InlineData(new[] { -1, -1, -1 }, NetworkQuality.Bad, 3)]
    public async Task ACheckGradesTheLineByLatencyAndLoss(int[] latencies, NetworkQuality quality, int lost)
    {
        // Each target is an index into latencies, and a negative latency becomes an echo that
        // timed out.
        var line = new LocalNetworkStatus(
            ["0", "1", "2"],
            (target, _) =>
            {
                var latency = latencies[int.Parse(target)];
                return Task.FromResult(new Echo(latency < 0 ? IPStatus.TimedOut : IPStatus.Success, latency));
            }
        );

        // Five tests are asked for, but there are only three targets, so testCount comes back as
        // 3.
        var status = await line.CheckNetworkStatusAsync(testCount: 5);

        Assert.Equal(
            (quality, 3, lost, lost < 3),
            (status.quality, status.testCount, status.failureCount, status.isConnected)
        );
        Assert.Equal(status, line.GetCurrentStatus());
    }

    [Fact]
    public async Task ASecondCheckAnswersTheStoredStatusAtOnce()
    {
        // Unanswered until SetResult, so the first check is still under way when the second one
        // comes.
        var echo = new TaskCompletionSource<Echo>();
        var line = new LocalNetworkStatus(["target"], (_, _) => echo.Task);
        var first = line.CheckNetworkStatusAsync(testCount: 1);

        Assert.Equal(new NetworkStatusInfo(), await line.CheckNetworkStatusAsync(testCount: 1));

        echo.SetResult(new(IPStatus.Success, 1));
        Assert.True((await first).isConnected);
    }
}
