/*
 * Reads the settings afresh and puts the given address over them; disposing reads them afresh once
 * more, which drops the address.
 */
namespace Hexmarch.Tests.Profile;

using Hexmarch.Backend;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>Points the game at a server until it is disposed.</summary>
public sealed class ServerConnection : IDisposable
{
    public ServerConnection(string hostAndPort)
    {
        ReloadSettings();
        ServerAddress.Use(hostAndPort);
    }

    public void Dispose() => ReloadSettings();

    private static void ReloadSettings()
    {
        Ashwyrm.settings = Fresh<AshwyrmSettings>();
        Aliyun.settings = Fresh<AliyunSettings>();
        ZoneLatencyService.Settings = Fresh<OfflineDataSettings>();
        Manager.settings = Fresh<ManagerSettings>();
    }

    /// <summary>
    /// The type's name is the file's name, so ManagerSettings comes from
    /// settings/ManagerSettings.json.
    /// </summary>
    private static T Fresh<T>() =>
        (T)SettingsFile.Read(typeof(T), File.ReadAllBytes($"{Machine.ContentFolder}/settings/{typeof(T).Name}.json"))!;
}
