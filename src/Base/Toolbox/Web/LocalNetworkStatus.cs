/*
 * Sends pings one after another, turns the replies into averages and a rating, and publishes the
 * result as one object. CheckNetworkStatusAsync collects replies through Ping, Summarize computes
 * the figures, and EvaluateNetworkQuality picks the rating. Readers get the last published object
 * without waiting, and a flag lets just one check run at a time.
 */
namespace Kiv.Network;

using Hexmarch;

/// <summary>
/// Rates the network connection by pinging well-known hosts, only on request. The UDP transport reads the last rating,
/// from any thread, to tune itself.
/// </summary>
public sealed class LocalNetworkStatus(IReadOnlyList<string> testTargets, Echo.Sender echo)
{
    private const int PauseMs = 100;
    private const int QuickTimeoutMs = 2000;

    /// <summary>
    /// Replaced as a whole, so a reader sees either the old result or the new one, not a mix.
    /// </summary>
    private volatile NetworkStatusInfo _currentStatus = new();
    private bool _isTesting;

    /// <summary>Pings public DNS resolvers: a global one, then two in mainland China.</summary>
    public static LocalNetworkStatus Instance { get; } = new(["1.1.1.1", "223.5.5.5", "119.29.29.29"], Echo.Send);

    public NetworkStatusInfo GetCurrentStatus() => _currentStatus;

    /// <summary>
    /// A check that is still running overwrites this when it completes.
    /// </summary>
    public void Reset() => _currentStatus = new();

    /// <summary>
    /// Splits <paramref name="testCount"/> pings equally among the targets. A call during a running check returns the
    /// stored status.
    /// </summary>
    public async Task<NetworkStatusInfo> CheckNetworkStatusAsync(int testCount = 10, int timeout = 3000)
    {
        // Sets the flag and reads its old value in one step, so of two simultaneous callers just
        // one goes on.
        if (Interlocked.Exchange(ref _isTesting, true))
        {
            PlatformLog.Warning("[LocalNetworkStatus] Network test is already running, returning current status");
            return GetCurrentStatus();
        }

        try
        {
            var replies = new List<Echo>();
            foreach (var target in testTargets)
            {
                // Whole-number division: 10 pings on three targets give 3 each, 9 in all; a count
                // of 2 sends none.
                for (var i = 0; i < testCount / testTargets.Count; i++)
                {
                    replies.Add(await Ping(target, timeout).ConfigureAwait(false));
                    await Task.Delay(PauseMs).ConfigureAwait(false);
                }
            }

            var status = Summarize(replies);
            _currentStatus = status;
            PlatformLog.Info(
                $"[LocalNetworkStatus] Network check completed - Quality: {status.quality}, "
                    + $"Latency: {status.averageLatency:F1}ms, Loss: {status.packetLossRate:F1}%"
            );
            return status;
        }
        finally
        {
            // Cleared on failure too; otherwise later calls would keep returning the stored
            // status.
            Volatile.Write(ref _isTesting, false);
        }
    }

    /// <summary>One ping of the first target.</summary>
    public async Task<bool> IsConnectedAsync() =>
        (await echo(testTargets[0], QuickTimeoutMs).ConfigureAwait(false)).Succeeded;

    /// <summary>
    /// The worse of the two values decides, so the arms must run from worst to best: 50 ms with 6 %
    /// loss is Poor, though the latency alone is Fair.
    /// </summary>
    public static NetworkQuality EvaluateNetworkQuality(float latency, float packetLoss) =>
        (latency, packetLoss) switch
        {
            (>= 300, _) or (_, >= 10) => NetworkQuality.Bad,
            (>= 100, _) or (_, >= 5) => NetworkQuality.Poor,
            (>= 30, _) or (_, >= 3) => NetworkQuality.Fair,
            (>= 10, _) or (_, >= 1) => NetworkQuality.Good,
            _ => NetworkQuality.Excellent,
        };

    public static string GetQualitySuggestion(NetworkQuality quality) =>
        quality switch
        {
            NetworkQuality.Excellent => "网络状况优秀，适合所有网络应用",
            NetworkQuality.Good => "网络状况良好，适合大部分网络应用",
            NetworkQuality.Fair => "网络状况一般，建议优化网络环境",
            NetworkQuality.Poor => "网络状况较差，建议检查网络连接",
            NetworkQuality.Bad => "网络状况很差，请检查网络连接或联系网络管理员",
            _ => "未知网络状况",
        };

    /// <summary>
    /// Average throws on an empty list, hence the 0.
    /// </summary>
    public static float CalculateAverage(IReadOnlyList<float> values) => values.Count > 0 ? values.Average() : 0;

    private async Task<Echo> Ping(string target, int timeout)
    {
        var reply = await echo(target, timeout).ConfigureAwait(false);
        if (reply.Error is not null)
            PlatformLog.Error($"[LocalNetworkStatus] Error pinging {target}: {reply.Error.Message}");
        else if (!reply.Succeeded)
            PlatformLog.Warning($"[LocalNetworkStatus] Ping to {target} failed: {reply.Status}");

        return reply;
    }

    private static NetworkStatusInfo Summarize(List<Echo> replies)
    {
        // Failed pings count as loss but do not enter the average.
        var latencies = replies.FindAll(reply => reply.Succeeded).ConvertAll(reply => reply.Milliseconds);
        var counted = new NetworkStatusInfo
        {
            testCount = replies.Count,
            successCount = latencies.Count,
            failureCount = replies.Count - latencies.Count,
            lastChecked = DateTime.Now,
        };
        // Without a success the connection, latency, loss and quality keep the record's initial
        // values. This also covers zero replies, where the loss below would be 0 / 0, not a
        // number.
        if (latencies.Count == 0)
            return counted;

        var latency = CalculateAverage(latencies);
        // In percent: 3 failures in 9 replies give 33.3, which is rated Bad at any latency.
        var loss = (float)counted.failureCount / replies.Count * 100;
        return counted with
        {
            isConnected = true,
            averageLatency = latency,
            packetLossRate = loss,
            quality = EvaluateNetworkQuality(latency, loss),
        };
    }
}
