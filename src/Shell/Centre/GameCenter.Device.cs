namespace Kiv;

using System.Net.NetworkInformation;
using Hexmarch;

/// <summary>What pages and services ask about this machine.</summary>
public sealed partial class GameCenter
{
    public static string GetVersion() => Machine.Version;

    public static string GetPlatform() => Machine.Platform;

    public static string GetDevice() => Machine.DeviceModel;

    public static string GetDevicePlatform() => "PC";

    public static bool IsPc() => true;

    public static bool IsMobile() => false;

    public static bool IsEditor() => false;

    /// <summary>Whether any network is there at all.</summary>
    public bool CheckNetwork() => NetworkInterface.GetIsNetworkAvailable();
}
