namespace Kiv;

using Hexmarch;
using Reply = Dictionary<string, string>;

/// <summary>
/// The social platforms that a player may log in with, and what each of them can do. A platform is served by an adapter
/// of ours or by the phone's social plug-in. On a desktop only the typed token registers, so requests are answered "not
/// installed". For the main thread, where all answers arrive too.
/// </summary>
public static partial class SocialManager
{
    public const int SUCCESS = 200;

    private const string Package = "com.morvane.social.";
    private const string SocialSDK = Package + "SocialSDK";

    private static readonly Dictionary<SocialPlatform, Abilities> _abilities = [];
    private static readonly Dictionary<SocialPlatform, PlatformAuth> localPlatformAuth = [];

    /// <summary>The registrations of the last <see cref="Init"/> that the plug-in has not answered.</summary>
    private static readonly HashSet<SocialPlatform> _awaited = [];
    private static int registerNum;
    private static Action? registerFinishAction;

    /// <summary>The last login to a platform, with the user data that it returned.</summary>
    public sealed record Player(SocialPlatform Platform, Reply message);

    private readonly record struct Abilities(
        bool Install,
        bool Share = false,
        bool Leaderboard = false,
        bool Achievement = false,
        bool Real = false
    );

    [System.Diagnostics.CodeAnalysis.AllowNull]
    public static SocialSettings settings
    {
        get => field ??= SettingsAsset.Load<SocialSettings>(LogTools.Error);
        set;
    }

    /// <summary>The platforms that the channel allows; null allows all.</summary>
    public static List<SocialPlatform>? allow { get; set; }
    public static Player? localPlayer { get; set; }

    /// <summary>Registers the allowed platforms. Calls back once, when the plug-in has answered for all of its own.</summary>
    public static void Init(Action callback, bool force)
    {
        if (registerNum > 0 && !force)
            throw new InvalidOperationException("Social already init");
        RegisterAdapters();

        (SocialPlatform Platform, string AppId)[] all =
        [
            (SocialPlatform.Wechat, settings.WechatAppKey),
            (SocialPlatform.Facebook, settings.FacebookAppKey),
            (SocialPlatform.GooglePlay, settings.GoogleAppId),
        ];
        var wanted = Array.FindAll(all, app => IsAllowed(app.Platform) && app.AppId != "");
        registerNum = wanted.Length;
        registerFinishAction = callback;
        _awaited.Clear();
        _awaited.UnionWith(wanted.Select(app => app.Platform));
        foreach (var (platform, appId) in wanted)
            Register(platform, appId);
        if (wanted.Length == 0)
            callback();
    }

    public static bool IsInstall(SocialPlatform platform) => _abilities.GetValueOrDefault(platform).Install;

    public static bool CanAuth(SocialPlatform platform) =>
        IsInstall(platform) && AuthTypePlatform.ContainsKey(platform);

    public static bool IsShare(SocialPlatform platform) => _abilities.GetValueOrDefault(platform).Share;

    public static bool IsLeaderboard(SocialPlatform platform) => _abilities.GetValueOrDefault(platform).Leaderboard;

    public static bool IsAchievement(SocialPlatform platform) => _abilities.GetValueOrDefault(platform).Achievement;

    public static bool IsReal(SocialPlatform platform) => _abilities.GetValueOrDefault(platform).Real;

    public static void SaveLocal(SocialPlatform platform, Reply message) => localPlayer = new(platform, message);

    internal static void Reset()
    {
        _abilities.Clear();
        localPlatformAuth.Clear();
        _awaited.Clear();
        registerNum = 0;
        registerFinishAction = null;
        settings = null;
        allow = null;
        localPlayer = null;
    }

    private static bool IsAllowed(SocialPlatform platform) => allow?.Contains(platform) != false;

    private static void RegisterAdapters()
    {
        var ranked = new Abilities(Install: true, Leaderboard: true, Achievement: true);
        foreach (var platform in new[] { SocialPlatform.TapCn, SocialPlatform.TapIo })
        {
            if (!IsAllowed(platform) || !TapTap.TapTap.IsAvailable)
                continue;
            RegisterHandler(platform, ranked with { Share = platform == SocialPlatform.TapCn, Real = true });
            TapTap.TapTap.NeedInit = true;
            localPlatformAuth[platform] = TapTap.User.Auth(platform);
        }
        if (IsAllowed(SocialPlatform.Steam) && Steam.Steam.In)
        {
            RegisterHandler(SocialPlatform.Steam, ranked);
            localPlatformAuth[SocialPlatform.Steam] = Steam.User.Auth();
        }
        if (IsAllowed(SocialPlatform.Token))
            RegisterHandler(SocialPlatform.Token, new(Install: true));
    }

    private static void Register(SocialPlatform platform, string appId)
    {
        var listener = new PluginListener(Package + "SocialRegisterListener").On(
            "onRegister",
            (int which, bool install, bool share, bool leaderboard, bool achievement, bool real) =>
                RegisterHandler((SocialPlatform)which, new(install, share, leaderboard, achievement, real))
        );
        Ask("register", platform, [appId, listener], () => RegisterHandler(platform, new(Install: false)));
    }

    private static void RegisterHandler(SocialPlatform platform, Abilities abilities)
    {
        LogTools.Log("Social register:{0},{1}", [platform, abilities]);
        _abilities[platform] = abilities;
        if (_awaited.Remove(platform) && _awaited.Count == 0)
            registerFinishAction?.Invoke();
    }

    /// <summary>Calls a method of the plug-in, whose first argument is always the platform.</summary>
    private static void Ask(string method, SocialPlatform platform, object?[] arguments, Action? failed = null) =>
        Plugins.Post(host => host.Call(SocialSDK, method, [(int)platform, .. arguments]), failed);
}
