namespace Kiv;

using System.Net.NetworkInformation;
using Hexmarch;

/// <summary>Device information and permissions, for pages and services.</summary>
public sealed partial class GameCenter
{
    public static string GetVersion() => Machine.Version;

    public static string GetPlatform() => Machine.Platform;

    public static string GetDevice() => Machine.DeviceModel;

    public static string GetDevicePlatform() => "PC";

    public static bool IsPc() => true;

    public static bool IsMobile() => false;

    public static bool IsEditor() => false;

    /// <summary>The Android API level; 0 on a desktop.</summary>
    public static int GetAndroidVersion() => (int?)Plugins.Host?.GetField("android.os.Build$VERSION", "SDK_INT") ?? 0;

    /// <summary>On a phone, requests the permission to save images unless it is already granted.</summary>
    public static void NeedSaveImage()
    {
        var permission =
            GetAndroidVersion() > 29
                ? "android.permission.MANAGE_EXTERNAL_STORAGE"
                : AndroidPermission.ToPermission(PermissionDefine.ExternalStorageWrite);
        if (Plugins.Host is { } host && !host.HasPermission(permission))
            host.RequestPermission(permission);
    }

    /// <summary>Whether any network interface is up.</summary>
    public bool CheckNetwork() => NetworkInterface.GetIsNetworkAvailable();
}
