namespace Kiv;

using System.Text;
using Hexmarch;
using Hexmarch.Backend;
using Kiv.Halvex;

// Which server the game talks to, if any, and the two optional files of the data folder.
public static partial class Project
{
    public const string environmentFile = "settings.json";
    public const string userFile = "user_settings.json";

    /// <summary>
    /// The zone mapping replaces this host by the centre's true address. It compares host names only, so a real host here
    /// would also redirect the game server's link.
    /// </summary>
    private const string CentrePlaceholder = "centre.invalid";

    /// <summary>Requested addresses and what the address lists made of them.</summary>
    internal static readonly OrderedDictionary<Uri, Uri> domainUriMap = [];

    public static EnvironmentSetting? EnvironmentSetting { get; private set; }
    public static UserSetting? UserSetting { get; private set; }

    /// <summary>
    /// "HOST:PORT" of the development servers; empty offline. Set before <see cref="Init"/>, it wins over "settings.json".
    /// </summary>
    public static string Server { get; set; } = "";

    public static string Environment() => EnvironmentSetting?.environment ?? "";

    /// <summary>Whether the text is "HOST:PORT" and nothing else.</summary>
    public static bool IsServerAddress(string text)
    {
        var colon = text.LastIndexOf(':');
        var hasPort =
            ushort.TryParse(text.AsSpan(colon + 1), System.Globalization.NumberStyles.None, null, out var port)
            && port > 0;
        return colon > 0
            && hasPort
            && Uri.CheckHostName(text[..colon]) != UriHostNameType.Unknown
            && Uri.TryCreate($"http://{text}", UriKind.Absolute, out _);
    }

    public static void LoadEnvironmentInfo()
    {
        if (ReadDeveloperFile(environmentFile) is { } file)
        {
            EnvironmentSetting = new()
            {
                environment = file["environment"].Text,
                gameLink = file["gameLink"].Text,
                centerLink = file["centerLink"].Text,
                protocol = file["protocol"].Text,
            };
        }
    }

    public static void LoadUserInfo()
    {
        if (ReadDeveloperFile(userFile) is { } file)
        {
            UserSetting = new()
            {
                userName = file["userName"].Text,
                token = file["token"].Text,
                userId = file["userId"].Text,
            };
        }
    }

    /// <summary>Moves the manager service to the address of "settings.json" and closes both connections.</summary>
    public static void SwitchServer(string node)
    {
        if (EnvironmentSetting is null)
            return;
        Manager.SetDomain(EnvironmentSetting.gameLink);
        Client.Close();
    }

    private static Json? ReadDeveloperFile(string name)
    {
        var path = Path.Combine(Machine.DataFolder, name);
        if (!File.Exists(path))
        {
            LogTools.Process("setting is miss:{0}", [path]);
            return null;
        }
        LogTools.Process("loading setting:{0}", [path]);
        var text = Encoding.UTF8.GetString(FileTools.LoadByteFile(path) ?? []);
        if (Json.TryParse(text, out var file) && file.IsObject)
            return file;
        if (!string.IsNullOrWhiteSpace(text))
            PlatformLog.Error($"{path} is no JSON object and is ignored");
        return null;
    }

    public static void ApplyServerAddress()
    {
        LoadEnvironmentInfo();
        var settings = Client.DefaultSettings();
        if (Server == "" && EnvironmentSetting is { gameLink: { Length: > 0 } link })
        {
            if (IsServerAddress(link))
            {
                Server = link;
            }
            else
            {
                PlatformLog.Error(
                    $"{environmentFile}: gameLink \"{link}\" is not HOST:PORT, so the game stays offline"
                );
            }
        }
        if (Server == "" || settings is null)
            return;

        ServerAddress.Use(Server);
        LeanCloud.LeanCloud.UseLastSeason($"http://{Server}{ServerAddress.LastSeasonPath}");
        settings.HostType = HostingOption.OnlineMode;
        settings.GameServerAddress = Server;
        settings.CenterServerAddress = CentrePlaceholder;
        Client.UpdateLink("", EnvironmentSetting?.centerLink, EnvironmentSetting?.protocol);
        ConnectManager.UpdateSetting();
    }

    /// <summary>Gives the backend client a direct route, where an address list names one.</summary>
    private static void ResolveBackend()
    {
        // The development servers have no lists.
        if (Server != "" || !Uri.TryCreate(Ashwyrm.Ashwyrm.settings.GetApi(), UriKind.Absolute, out var api))
            return;
        GameCenter.single.GetAddress(
            api,
            resolved => Ashwyrm.Api.AddIps([$"{resolved.Host}:{(resolved.Port < 1 ? 80 : resolved.Port)}"])
        );
    }

    private static void ForgetServerAddress()
    {
        EnvironmentSetting = null;
        UserSetting = null;
        lock (domainUriMap)
            domainUriMap.Clear();
        ConnectManager.Custom = null;
        if (Server == "")
            return;

        Server = "";
        Client.Close();
        ServerAddress.Clear();
        LeanCloud.LeanCloud.ForgetLastSeason();
        ZoneLatencyService.BestZone = null;
        ZoneLatencyService.ZoneList = null;
        ZoneLatencyService.ClearMapping();
        if (ConnectManager.ServerSettings is { } settings)
        {
            settings.HostType = HostingOption.OfflineMode;
            settings.GameServerAddress = settings.CenterServerAddress = "";
            settings.GameServerLink = settings.CenterServerLink = "";
        }
        ConnectManager.UpdateSetting();
    }
}
