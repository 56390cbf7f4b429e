/*
 * Polls the network status at an interval while the panel is on, logs it and draws the latest
 * reading every frame. EachFrame drives this: it refreshes _status when the interval has passed,
 * then Show draws it. The two buttons start separate checks whose results go only to the log.
 */
namespace Kiv.Examples;

using Hexmarch;
using Hexmarch.Engine;
using Kiv.Network;

/// <summary>
/// A developer's panel that shows the grade of the line and checks it on request. Add it to any scene object.
/// </summary>
public sealed class NetworkStatusExample : Component
{
    private const string Tag = "[NetworkStatusExample]";

    public bool showNetworkStatus = true;
    /// <summary>
    /// Compared with differences of Stage.Clock.Time, so it is in that clock's unit.
    /// </summary>
    public float statusUpdateInterval = 5;

    private float _lastUpdateTime;
    /// <summary>
    /// Null until the first poll, and no panel is drawn before then.
    /// </summary>
    private NetworkStatusInfo? _status;

    public void UpdateNetworkStatus()
    {
        _status = LocalNetworkStatus.Instance.GetCurrentStatus();
        PlatformLog.Info($"{Tag} Network Status: {Describe(_status)}, Connected={_status.isConnected}");
        PlatformLog.Info($"{Tag} Suggestion: {LocalNetworkStatus.GetQualitySuggestion(_status.quality)}");
    }

    public static async Task ManualNetworkCheck()
    {
        PlatformLog.Info($"{Tag} Starting manual network check...");
        var status = await LocalNetworkStatus.Instance.CheckNetworkStatusAsync(testCount: 10, timeout: 3000);
        var counts = $"Tests={status.testCount}, Success={status.successCount}, Failed={status.failureCount}";
        PlatformLog.Info($"{Tag} Manual check completed: {Describe(status)}, {counts}");
    }

    public static async Task QuickConnectionCheck()
    {
        PlatformLog.Info($"{Tag} Starting quick connection check...");
        var isConnected = await LocalNetworkStatus.Instance.IsConnectedAsync();
        PlatformLog.Info($"{Tag} Quick check result: {(isConnected ? "Connected" : "Not Connected")}");
    }

    public static void GetUdpSocketNetworkStatus() =>
        PlatformLog.Info(
            $"{Tag} To get UDP Socket network status, you need to call GetNetworkStatus() on your UdpSocket instance"
        );

    protected override void WhenStarted() => PlatformLog.Info($"{Tag} Starting network status monitoring...");

    protected override void EachFrame()
    {
        // Switching the panel off stops the polling as well as the drawing.
        if (!showNetworkStatus)
            return;
        // _lastUpdateTime starts at 0, so with an interval of 5 the first poll comes once the
        // clock reads more than 5, not on the first frame.
        if (Stage.Clock.Time - _lastUpdateTime > statusUpdateInterval)
        {
            UpdateNetworkStatus();
            _lastUpdateTime = Stage.Clock.Time;
        }
        if (_status is not null)
            Show(_status);
    }

    private static void Show(NetworkStatusInfo status)
    {
        // High enough for the title, five labels and two buttons.
        DebugPanel.Area(left: 10, top: 10, width: 400, height: 242);
        DebugPanel.Box("Network Status Monitor");
        DebugPanel.Label($"Quality: {status.quality}");
        DebugPanel.Label($"Latency: {status.averageLatency:F1}ms");
        DebugPanel.Label($"Packet Loss: {status.packetLossRate:F1}%");
        DebugPanel.Label($"Connected: {status.isConnected}");
        DebugPanel.Label($"Last Check: {status.lastChecked:HH:mm:ss}");
        // The task is not awaited, so frames go on while the check runs. It leaves _status alone;
        // the labels change only with the next poll.
        if (DebugPanel.Button("Manual Check"))
            _ = ManualNetworkCheck();
        if (DebugPanel.Button("Quick Check"))
            _ = QuickConnectionCheck();
    }

    private static string Describe(NetworkStatusInfo status) =>
        $"Quality={status.quality}, Latency={status.averageLatency:F1}ms, Loss={status.packetLossRate:F1}%";
}
