namespace Kiv;

using Game.Defines;
using Hexmarch;
using MessagePack;

// Definition tables are the same assets that the simulation reads, with the menus' own row schemas.
public static partial class Define
{
    private static readonly SortedSet<string> damagedTables = [];

    /// <summary>The missing and unreadable tables, which start-up reports. The reasons are in the log.</summary>
    public static IReadOnlyCollection<string> DamagedTables => damagedTables;

    /// <summary>Call before the tables are loaded anew.</summary>
    public static void ForgetDamage() => damagedTables.Clear();

    /// <summary>The positional rows of a table. A missing or damaged table is reported and has none.</summary>
    public static object?[] LoadData(string type)
    {
        var asset = GameCoreManager.LoadAsset(type) ?? GameCoreManager.LoadBuiltIn(type);
        if (asset is null)
        {
            LogTools.Error("[Define] LoadData 资源缺失: {0}（define .bytes 未导出/未打进 bundle）", [type]);
            ReportDamage(type, "it is missing");
            return [];
        }

        try
        {
            return MessagePackSerializer.Deserialize<object?[]?>(asset.Bytes)
                ?? throw new ConversionException(null, "a table");
        }
        catch (Exception error) when (error is MessagePackSerializationException or ConversionException)
        {
            ReportDamage(type, error.Message);
            return [];
        }
    }

    /// <summary>The rows of a table as a new list of records. A damaged row goes to the error log and is left out.</summary>
    public static Json LoadData(string type, IReadOnlyList<Field> fields) =>
        ParseList(fields, LoadData(type), $"table {type}");

    /// <summary>Keeps a table as reference data under its own name, keyed by one of its fields.</summary>
    public static void LoadRefererData(string type, string key, IReadOnlyList<Field> fields) =>
        LoadRefererData(type, type, key, fields);

    /// <summary>Keeps a table under another name, so that it can be looked up by a second key.</summary>
    public static void LoadRefererData(string type, string dataType, string key, IReadOnlyList<Field> fields) =>
        SetRefererData(dataType, KeyBy(LoadData(type, fields), key));

    /// <summary>Keeps the rows of a loaded table under another name too, by a second key.</summary>
    public static void AddKey(string type, string dataType, string key) =>
        SetRefererData(dataType, KeyBy(GetRefererData(type).Members.Select(row => row.Value), key));

    private static void ReportDamage(string table, string reason)
    {
        if (damagedTables.Add(table))
            PlatformLog.Error($"The menus' table \"{table}\" cannot be used: {reason}");
    }
}
