/*
 * Turns the command line into the host's settings and holds the zone state that connecting and
 * recovery read and change. Initialize comes first, since connecting, switching, disconnecting and
 * match notices do nothing useful while IsEnabled is false. InitFramework then registers the room
 * service and binds the connection events, after which a connection can be made. Disconnect ends
 * the session but keeps the settings, so the host can connect again.
 */
namespace Kiv.ClientServer;

using Game;
using Hexmarch;
using Kiv.Halvex;
using Kiv.Halvex.Network;

/// <summary>The room host's switches and its connection to the centre of one zone. For the main thread.</summary>
public static partial class ClientServerMode
{
    public const string Switch = "-clientserver";

    public static bool IsEnabled { get; private set; }
    public static bool LogVerbose { get; private set; }

    /// <summary>The host runs on the servers' internal network.</summary>
    public static bool Internal { get; private set; }

    /// <summary>The host leaves one centre for another, so <see cref="OnConnectionChanged"/> tells of no failure.</summary>
    public static bool IsSwitchingZone { get; private set; }

    public static string? Namespace { get; private set; }
    /// <summary>
    /// Null before the first connect and empty after Disconnect; a running refresh stops as soon as
    /// it changes.
    /// </summary>
    public static string? CurrentZone { get; private set; }
    /// <summary>
    /// The order counts: the first zone is tried alone before any scan.
    /// </summary>
    public static List<string> TargetZones { get; private set; } = [];
    public static List<ZoneLatencyInfo>? ZoneLatencies { get; private set; }
    public static bool IsConnected => ConnectManager.CenterClient.IsConnected;

    /// <summary>
    /// False also follows a failed attempt or the host's own Disconnect, so it can come without an
    /// earlier true.
    /// </summary>
    public static event Action<bool>? OnConnectionChanged;
    public static event Action<string>? OnMatchNotify;
    public static event Action<string>? OnZoneChanged;

    public static void Initialize()
    {
        var arguments = Machine.CommandLine;
        // ServerSpace sets server mode beforehand, so a host started from that scene needs no
        // switch.
        IsEnabled = Global.IsServerMode || arguments.Contains(Switch);
        if (!IsEnabled)
            return;

        LogVerbose = arguments.Contains("-cs-log-verbose");
        Internal = arguments.Contains("-cs-internal");
        ZoneLatencyService.IsInternalNetwork = Internal;
        LogTools.debug = LogVerbose;
        PlatformLog.Info(
            $"[ClientServerMode] 开始初始化... LogVerbose={LogVerbose} LogTools.debug={LogTools.debug} Internal={Internal}"
        );
        // Overwrites Namespace, with null if the switch is missing, and TargetZones; the fallback
        // to the settings therefore has to come after it.
        ParseCommandLineArgs(arguments);
        if (string.IsNullOrEmpty(Namespace))
            Namespace = Manager.settings.clientServerNamespace;
        PlatformLog.Info(
            $"[ClientServerMode] 初始化完成: Namespace={Namespace}, TargetZones=[{string.Join(',', TargetZones)}], "
                + $"Env={Manager.Env}, Domain={Manager.Domain}, Internal={Internal}, LogVerbose={LogVerbose}"
        );
    }

    /// <summary>Turns the mode on without a command line. Without zones the target zones stay.</summary>
    public static void EnableForTesting(string ns, IEnumerable<string>? zones = null)
    {
        IsEnabled = true;
        Namespace = ns;
        // Null keeps the present zones, while an empty sequence clears them and so allows any
        // zone.
        TargetZones = [.. zones ?? TargetZones];
        LogTools.Process(
            "[ClientServerMode] 测试模式启用: Namespace={0}, TargetZones=[{1}]",
            [Namespace, string.Join(',', TargetZones)]
        );
    }

    public static void InitFramework()
    {
        // The facade registers a player's room service when it is first used. Ours has to come after it.
        Halvex.Client.DefaultSettings();
        ClientServerVorlanRoomService.Register(ConnectManager.CenterClient, ServiceNumber.Rooms);
        LogTools.Process(
            "[ClientServerMode] ClientServerVorlanRoomService 已注册, serviceNo={0}",
            [ServiceNumber.Rooms]
        );
        // Captures the current synchronization context to bring network events to the main thread,
        // so this method must be called there.
        BindReconnectEvents();
        LogTools.Process("[ClientServerMode] Framework 初始化完成");
    }

    /// <summary>Ends all rooms and leaves the centre.</summary>
    public static void Disconnect()
    {
        if (!IsEnabled)
            return;
        LogTools.Process("[ClientServerMode] 断开连接...");
        // Set before leaving, so that the disconnect event is not taken for a loss and no refresh
        // starts.
        _isOwnDisconnect = true;
        ServiceRoomManager.Instance.Clear();
        ClientServerVorlanRoomService.LeaveCenter();
        // Empties the token only; this class's own Namespace stays for the next connect, which
        // fetches a new token.
        ClientServerAuth.Clear();
        // Also ends a refresh that is still looking for a server of the old zone.
        CurrentZone = "";
        OnConnectionChanged?.Invoke(false);
    }

    public static void HandleMatchNotify(string roomId)
    {
        if (!IsEnabled)
            return;
        LogTools.Process("[ClientServerMode] 收到匹配通知: roomId={0}", [roomId]);
        OnMatchNotify?.Invoke(roomId);
    }

    /// <summary>
    /// The last namespace wins, but the zones of all switches are joined: "-zones=a,b -zones b,,c"
    /// gives a, b, c in that order.
    /// </summary>
    internal static void ParseCommandLineArgs(IReadOnlyList<string> arguments)
    {
        Namespace = ValuesOf("-namespace", arguments).LastOrDefault();
        const StringSplitOptions Tidy = StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries;
        TargetZones = [.. ValuesOf("-zones", arguments).SelectMany(list => list.Split(',', Tidy)).Distinct()];
        LogTools.Info(
            "[ClientServerMode] 命令行参数: Namespace={0}, TargetZones=[{1}], Env={2}",
            [Namespace ?? "null", string.Join(',', TargetZones), Manager.Env]
        );
    }

    /// <summary>The values of a switch, written as "-name=value" or as "-name value".</summary>
    private static IEnumerable<string> ValuesOf(string name, IReadOnlyList<string> arguments)
    {
        for (var i = 0; i < arguments.Count; i++)
        {
            // The slice drops the name and the equals sign: for "-zones=a" it starts at index 7
            // and gives "a". Nothing after the sign gives an empty value, which the callers treat
            // as not set.
            if (arguments[i].StartsWith(name + "=", StringComparison.Ordinal))
                yield return arguments[i][(name.Length + 1)..];
            else if (arguments[i] == name && i + 1 < arguments.Count)
                yield return arguments[++i];
        }
    }
}
