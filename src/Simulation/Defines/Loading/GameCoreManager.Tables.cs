namespace Game.Defines;

using Hexmarch;
using Kiv;
using MessagePack;

/// <summary>The tables in the order in which they are read: later rows look into earlier ones.</summary>
public sealed partial class GameCoreManager
{
    private enum From
    {
        Bundles,
        BundlesUnderAnotherName,
        BuiltIn,
    }

    private static readonly (From From, string File, string Table)[] Tables =
    [
        .. Bundled(
            "attr",
            "skill",
            "buff",
            "attrGroup",
            "build",
            "node",
            "area",
            "unit",
            "direct",
            "relationGroup",
            "buildTemplate",
            "areaTemplate",
            "unitTemplate",
            "unitTemplateGroup",
            "item",
            "itemTemplate",
            "element",
            "tool",
            "config",
            "card",
            "trick",
            "character",
            "hero",
            "strengthen"
        ),
        (From.BuiltIn, "mapSingle", "singleMap"),
        (From.BuiltIn, "mapMatch", "matchMap"),
        (From.BundlesUnderAnotherName, "mapChallenge", "challengeMap"),
        (From.BundlesUnderAnotherName, "mapEndless", "endlessMap"),
        (From.BundlesUnderAnotherName, "mapPvp", "pvpMap"),
        .. Bundled("taskNew", "taskDaily", "achievement"),
        (From.BuiltIn, "trophyUnlock", "trophyUnlock"),
    ];

    private readonly List<string> _failures = [];
    private bool _loaded;

    /// <summary>
    /// Brings content bundles in and calls back once, when all of them are there. The shell supplies it.
    /// </summary>
    public static Action<IReadOnlyList<string>, Action> LoadBundle { get; set; } = (_, done) => done();

    /// <summary>An asset of the bundles loaded so far, else of the built-in resources.</summary>
    public static Func<string, TextAsset?> LoadAsset { get; set; } = BuiltIn.Load<TextAsset>;

    /// <summary>
    /// The tables that are not there or cannot be read, each with its reason: start-up must not go on in silence.
    /// </summary>
    public IReadOnlyList<string> Failures => _failures;

    private void LoadBundles() =>
        LoadBundle(
            Global.IsServerMode ? ["LocalData", "OnlineData"] : ["Common", "LocalData", "OnlineData"],
            LoadResources
        );

    private void LoadResources()
    {
        LogTools.Log("Core LoadResources");
        if (_loaded)
            return;
        _loaded = true;
        foreach (var (from, file, table) in Tables)
        {
            if (Find(from, file) is { } bytes)
                HandOver(table, bytes);
            else
                _failures.Add($"{file}: missing");
        }
        LogTools.Log("Load Resources in Asset success");
    }

    private static byte[]? Find(From from, string file)
    {
        if (from == From.BuiltIn)
            return BuiltIn.Load<TextAsset>($"Bundle/LocalData/{file}")?.Bytes;
        if (from == From.Bundles)
            LogTools.Info($"Core LoadResource: {file}");
        var asset = LoadAsset(file);
        if (asset is null && from == From.Bundles)
            LogTools.Error("[GameCoreManager] LoadResource FAILED: {0} (asset is null, bundle not loaded?)", [file]);
        return asset?.Bytes;
    }

    /// <summary>
    /// Each of the two modules takes the tables that it knows. A damaged one leaves the others readable.
    /// </summary>
    private void HandOver(string table, byte[] bytes)
    {
        try
        {
            DefineModule!.LoadResource(table, bytes);
            GameDefineModule!.LoadResource(table, bytes);
        }
        catch (Exception e) when (e is FormatException or MessagePackSerializationException)
        {
            _failures.Add($"{table}: {e.Message}");
            PlatformLog.Error(e, $"[GameCoreManager] {table}");
        }
    }

    private static IEnumerable<(From, string, string)> Bundled(params string[] names) =>
        names.Select(name => (From.Bundles, name, name));
}
