namespace Hexmarch;

using System.Globalization;
using System.Text.RegularExpressions;
using Kiv;

/// <summary>The per-store configuration.</summary>
public interface IStoreKind
{
    static abstract string FileName { get; }

    /// <summary>Whether reading a missing key stores the default that was passed.</summary>
    static abstract bool KeepsDefaults { get; }
}

/// <summary>
/// A key/value table in one file, read and written as a whole. A damaged file is renamed, and the game goes on with
/// the one that it could read last, or with an empty table. Main thread only.
/// </summary>
public abstract class KeyValueStore<T>
    where T : KeyValueStore<T>, IStoreKind
{
    private static readonly MemoryStream Output = new();
    private static Dictionary<string, object?> _table = [];
    private static bool _changed;
    private static int _openBatches;
    private static string? _damagedPath;

    /// <summary>True once after this file was found damaged or gone, even if it has been loaded again since.</summary>
    public static bool TakeWasDamaged()
    {
        if (_damagedPath != FilePath)
            return false;
        _damagedPath = null;
        return true;
    }

    public static bool HasKey(string key) => _table.ContainsKey(key);

    public static void SetObject(string key, object? value)
    {
        _table[key] = value;
        _changed = true;
    }

    public static void SetString(string key, string? value) => SetObject(key, value);

    public static void SetInt(string key, int value) => SetObject(key, value);

    public static void SetFloat(string key, float value) => SetObject(key, value);

    public static void SetBool(string key, bool value) => SetObject(key, value);

    public static void SetLong(string key, long value) => SetObject(key, value);

    public static object? GetObject(string key) => _table.GetValueOrDefault(key);

    /// <summary>The value's text; null when there is none.</summary>
    public static string? GetString(string key) =>
        HasKey(key) ? Convert.ToString(_table[key], CultureInfo.InvariantCulture) ?? "" : null;

    public static int GetInt(string key) => Convert.ToInt32(GetObject(key), CultureInfo.InvariantCulture);

    public static float GetFloat(string key) => Convert.ToSingle(GetObject(key), CultureInfo.InvariantCulture);

    public static bool GetBool(string key) => Convert.ToBoolean(GetObject(key), CultureInfo.InvariantCulture);

    public static string GetString(string key, string defaultValue) =>
        HasKeyElseStoreDefault(key, defaultValue) ? GetString(key)! : defaultValue;

    public static int GetInt(string key, int defaultValue) =>
        HasKeyElseStoreDefault(key, defaultValue) ? GetInt(key) : defaultValue;

    public static float GetFloat(string key, float defaultValue) =>
        HasKeyElseStoreDefault(key, defaultValue) ? GetFloat(key) : defaultValue;

    public static bool GetBool(string key, bool defaultValue) =>
        HasKeyElseStoreDefault(key, defaultValue) ? GetBool(key) : defaultValue;

    public static void DeleteKey(string key)
    {
        _table.Remove(key);
        _changed = true;
    }

    /// <summary>The prefix is a regular expression.</summary>
    public static void DeletePrefixKey(string prefix)
    {
        var pattern = new Regex("^" + prefix);
        foreach (var key in _table.Keys.Where(key => pattern.IsMatch(key)).ToArray())
            _table.Remove(key);
        _changed = true;
    }

    public static void DeleteAll()
    {
        _table.Clear();
        _changed = true;
    }

    /// <summary>
    /// Writes the whole table if anything changed since the last time. A full disk ends nothing: the player is told, and
    /// the next save tries again.
    /// </summary>
    public static void Save()
    {
        if (!_changed || _openBatches > 0)
            return;
        Output.SetLength(0);
        new StoreWriter(Output).Write(_table);
        try
        {
            SafeFile.Write(FilePath, Output.GetBuffer().AsSpan(0, (int)Output.Length));
            _changed = false;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"{T.FileName} could not be saved");
            CacheTools.SaveFailed();
        }
    }

    /// <summary>
    /// Defers <see cref="Save"/> until the result is disposed. Batches nest; the outermost one writes.
    /// </summary>
    public static IDisposable Batch()
    {
        _openBatches++;
        return new OpenBatch();
    }

    /// <summary>Throws a <see cref="FileInUseException"/> when another program keeps the file for itself. The former table stays then.</summary>
    protected static void ReadFile()
    {
        if (Directory.Exists(FilePath))
            SetAside("a folder is in the place of the store");
        if (!File.Exists(FilePath))
        {
            if (File.Exists(LastReadPath))
                UseCopy($"{T.FileName} is gone, and its copy is used");
            else
                _table = [];
            return;
        }
        var bytes = SafeFile.Read(FilePath);
        try
        {
            _table = FileTools.Deserialize(bytes);
            SafeFile.Write(LastReadPath, bytes);
        }
        catch (InvalidDataException e)
        {
            SetAside(e.Message);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"{T.FileName} has no copy: {error.Message}");
        }
    }

    private static void SetAside(string reason) => UseCopy($"{reason}; it is kept as {SafeFile.SetAside(FilePath)}");

    private static void UseCopy(string reason)
    {
        PlatformLog.Error(reason);
        _damagedPath = FilePath;
        if (!File.Exists(LastReadPath))
        {
            _table = [];
            return;
        }
        SafeFile.Move(LastReadPath, FilePath);
        ReadFile();
    }

    private static string FilePath => Path.Combine(Machine.DataFolder, T.FileName);

    private static string LastReadPath => FilePath + SafeFile.Copy;

    private static bool HasKeyElseStoreDefault(string key, object defaultValue)
    {
        if (HasKey(key))
            return true;
        if (T.KeepsDefaults)
            SetObject(key, defaultValue);
        return false;
    }

    private sealed class OpenBatch : IDisposable
    {
        public void Dispose()
        {
            _openBatches--;
            Save();
        }
    }
}
