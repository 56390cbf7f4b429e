namespace Hexmarch;

using System.Globalization;
using System.Text.RegularExpressions;
using Kiv;

/// <summary>What makes one store differ from another.</summary>
public interface IStoreKind
{
    static abstract string FileName { get; }

    /// <summary>Whether a default that somebody asked for is remembered from then on.</summary>
    static abstract bool KeepsDefaults { get; }
}

/// <summary>
/// A table from texts to small values that lies in one file. It is read as a whole and written as a whole; an
/// unreadable file is moved aside, and play starts with an empty table. For the main thread.
/// </summary>
public abstract class KeyValueStore<T>
    where T : KeyValueStore<T>, IStoreKind
{
    private static readonly MemoryStream Output = new();
    private static Dictionary<string, object?> _table = [];
    private static bool _changed;
    private static int _openBatches;
    private static string? _damagedPath;

    /// <summary>
    /// True once after this file was found damaged and set aside, even if it has been loaded again since.
    /// </summary>
    public static bool TakeWasDamaged()
    {
        if (_damagedPath != PathOfFile)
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
        Knows(key, defaultValue) ? GetString(key)! : defaultValue;

    public static int GetInt(string key, int defaultValue) => Knows(key, defaultValue) ? GetInt(key) : defaultValue;

    public static float GetFloat(string key, float defaultValue) =>
        Knows(key, defaultValue) ? GetFloat(key) : defaultValue;

    public static bool GetBool(string key, bool defaultValue) => Knows(key, defaultValue) ? GetBool(key) : defaultValue;

    public static void DeleteKey(string key)
    {
        _table.Remove(key);
        _changed = true;
    }

    /// <summary>The prefix is a pattern; plain words stand for themselves.</summary>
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

    /// <summary>Writes the whole table if anything changed since the last time.</summary>
    public static void Save()
    {
        if (!_changed || _openBatches > 0)
            return;
        Output.SetLength(0);
        new StoreWriter(Output).Write(_table);
        SafeFile.Write(PathOfFile, Output.GetBuffer().AsSpan(0, (int)Output.Length));
        _changed = false;
    }

    /// <summary>
    /// Puts off <see cref="Save"/> until the result is disposed. Batches nest; the outermost one writes.
    /// </summary>
    public static IDisposable Batch()
    {
        _openBatches++;
        return new OpenBatch();
    }

    protected static void ReadFile()
    {
        _table = [];
        if (FileTools.LoadByteFile(PathOfFile) is not { } bytes)
            return;
        try
        {
            _table = FileTools.Deserialize(bytes);
        }
        catch (InvalidDataException e)
        {
            var aside = SafeFile.NameForDamaged(PathOfFile);
            PlatformLog.Error($"{e.Message}; it is kept as {aside}");
            File.Move(PathOfFile, aside);
            _damagedPath = PathOfFile;
        }
    }

    private static string PathOfFile => Path.Combine(Machine.DataFolder, T.FileName);

    private static bool Knows(string key, object defaultValue)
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
