namespace Game.Defines;

using Hexmarch;
using Kiv;

/// <summary>Table loading. The order matters: rows look up rows of earlier tables.</summary>
public sealed partial class GameCoreManager
{
    private enum TableSource
    {
        Bundles,
        BundlesUnderAnotherName,
        BuiltIn,
    }

    private static readonly (TableSource Source, string File, string Table)[] Tables =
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
        (TableSource.BuiltIn, "mapSingle", "singleMap"),
        (TableSource.BuiltIn, "mapMatch", "matchMap"),
        (TableSource.BundlesUnderAnotherName, "mapChallenge", "challengeMap"),
        (TableSource.BundlesUnderAnotherName, "mapEndless", "endlessMap"),
        (TableSource.BundlesUnderAnotherName, "mapPvp", "pvpMap"),
        .. Bundled("taskNew", "taskDaily", "achievement"),
        (TableSource.BuiltIn, "trophyUnlock", "trophyUnlock"),
    ];

    private readonly SortedDictionary<string, string> _failures = [];
    private bool _loaded;

    /// <summary>Loads content bundles and calls back once when all are loaded. The shell supplies it.</summary>
    public static Action<IReadOnlyList<string>, Action> LoadBundle { get; set; } = (_, done) => done();

    /// <summary>Finds an asset in the loaded bundles, or else in the built-in resources.</summary>
    public static Func<string, TextAsset?> LoadAsset { get; set; } = BuiltIn.Load<TextAsset>;

    /// <summary>The missing and unreadable tables, which start-up reports. The reasons are in the log.</summary>
    public IReadOnlyCollection<string> DamagedTables => _failures.Keys;

    /// <summary>The same with their reasons.</summary>
    public IEnumerable<string> Failures => _failures.Select(failure => $"{failure.Key}: {failure.Value}");

    private void ReportFailure(string table, string reason)
    {
        if (_failures.TryAdd(table, reason))
            PlatformLog.Error($"The table \"{table}\" cannot be used: {reason}");
    }

    private void LoadBundles() =>
        LoadBundle(
            Global.IsServerMode ? ["LocalData", "OnlineData"] : ["Common", "LocalData", "OnlineData"],
            LoadResources
        );

    /// <summary>Call when the bundles are loaded. Only the first call does anything.</summary>
    public void LoadResources()
    {
        LogTools.Log("Core LoadResources");
        if (_loaded || Core is null)
            return;
        _loaded = true;
        foreach (var (from, file, table) in Tables)
        {
            if (Find(from, file) is { } bytes)
                LoadTable(table, bytes);
            else
                ReportFailure(file, "it is missing");
        }
        LogTools.Log("Load Resources in Asset success");
    }

    /// <summary>A few tables, the lessons among them, come with the program and are in no bundle.</summary>
    public static TextAsset? LoadBuiltIn(string table) => BuiltIn.Load<TextAsset>($"Bundle/LocalData/{table}");

    private static byte[]? Find(TableSource from, string file)
    {
        if (from == TableSource.BuiltIn)
            return LoadBuiltIn(file)?.Bytes;
        if (from == TableSource.Bundles)
            LogTools.Info($"Core LoadResource: {file}");
        var asset = LoadAsset(file);
        if (from == TableSource.Bundles && asset is null)
            LogTools.Error("[GameCoreManager] LoadResource FAILED: {0} (asset is null, bundle not loaded?)", [file]);
        return asset?.Bytes;
    }

    /// <summary>
    /// Passes the table to both modules; each loads the tables it knows. A corrupt table does not stop the others.
    /// </summary>
    private void LoadTable(string table, byte[] bytes)
    {
        try
        {
            DefineModule!.LoadResource(table, bytes);
            GameDefineModule!.LoadResource(table, bytes);
        }
        catch (Exception e)
        {
            // Whatever the damage leads to: without this the tables after it would be missing as well.
            ReportFailure(table, $"{e}");
        }
    }

    private static IEnumerable<(TableSource, string, string)> Bundled(params string[] names) =>
        names.Select(name => (TableSource.Bundles, name, name));
}
