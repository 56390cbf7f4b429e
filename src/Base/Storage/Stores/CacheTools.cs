namespace Kiv;

using Hexmarch;

/// <summary>
/// Reads and writes all persistent values: in the device's store or, with <c>player</c>, in that of the player who is
/// signed in. Every write is on the disk when it returns. For the main thread.
/// </summary>
public static partial class CacheTools
{
    /// <summary>The login token is kept in protected storage, never in a store file or a log.</summary>
    private const string Token = "userToken";

    private static Action<string, object?>? cb;

    /// <summary>Tells the player that a store could not be written. The shell supplies it.</summary>
    public static Action SaveFailed { get; set; } = static () => { };

    public static void RegisterCb(Action<string, object?> action) => cb = action;

    public static void LoadData()
    {
        DataCache.Load();
        if (!DataCache.HasKey(Token))
            return;
        ProtectedStorage.Set(Token, DataCache.GetString(Token)!);
        DataCache.DeleteKey(Token);
        SaveData();
        // The store's copy must not keep it either.
        DataCache.Load();
    }

    public static void LoadPlayer(string id) => PlayerCache.Load(id);

    public static void SaveData() => DataCache.Save();

    public static void SavePlayer() => PlayerCache.Save();

    /// <summary>
    /// All writes to the player store until the result is disposed reach the disk together: a crash leaves all or none.
    /// </summary>
    public static IDisposable BatchPlayer() => PlayerCache.Batch();

    public static void SaveAll()
    {
        SavePlayer();
        SaveData();
    }

    public static string GetVal(string key, string d, bool player)
    {
        if (key == Token)
            return ProtectedStorage.Get(Token) ?? d;
        if (player)
            return PlayerCache.GetString(key, d);
        return DataCache.GetString(key, d);
    }

    public static int GetVal(string key, int d, bool player) =>
        player ? PlayerCache.GetInt(key, d) : DataCache.GetInt(key, d);

    public static float GetVal(string key, float d, bool player) =>
        player ? PlayerCache.GetFloat(key, d) : DataCache.GetFloat(key, d);

    public static bool GetVal(string key, bool d, bool player) =>
        player ? PlayerCache.GetBool(key, d) : DataCache.GetBool(key, d);

    public static void SetVal(string key, string value, bool player)
    {
        if (key == Token)
            ProtectedStorage.Set(Token, value);
        else
            Set(key, value, player);
    }

    public static void SetVal(string key, int value, bool player) => Set(key, value, player);

    public static void SetVal(string key, float value, bool player) => Set(key, value, player);

    public static void SetVal(string key, bool value, bool player) => Set(key, value, player);

    /// <summary>A JSON object; missing when the stored value is not an object.</summary>
    public static Json GetObjVal(string key, string defaultStr, bool player) =>
        Read(key, defaultStr, player) is { IsObject: true } found ? found : Json.Missing;

    public static void SetObjVal(string key, Json obj, bool player) => Set(key, obj.ToString(), player);

    public static Json GetArrVal(string key, string defaultStr, bool player) =>
        Read(key, defaultStr, player) is { IsList: true } found ? found : Json.Missing;

    public static void SetArrVal(string key, Json arr, bool player) => Set(key, arr.ToString(), player);

    /// <summary>Sets many player values with a single file write.</summary>
    public static void SetPlayer(IEnumerable<KeyValuePair<string, object?>> data)
    {
        foreach (var (key, value) in data)
            PlayerCache.SetObject(key, value);
        SavePlayer();
    }

    public static void RemovePrefix(string prefix)
    {
        PlayerCache.DeletePrefixKey(prefix);
        DataCache.DeletePrefixKey(prefix);
        SaveAll();
    }

    public static void RemoveKey(string key)
    {
        if (key == Token)
            ProtectedStorage.Remove(Token);
        PlayerCache.DeleteKey(key);
        DataCache.DeleteKey(key);
        SaveAll();
    }

    public static void Clear()
    {
        ProtectedStorage.Remove(Token);
        PlayerCache.DeleteAll();
        DataCache.DeleteAll();
        SaveAll();
    }

    private static Json Read(string key, string defaultStr, bool player)
    {
        var text = GetVal(key, defaultStr, player);
        return text.Length == 0 ? Json.Missing : Json.Parse(text);
    }

    private static void Set(string key, object? value, bool player)
    {
        if (player)
        {
            PlayerCache.SetObject(key, value);
            SavePlayer();
        }
        else
        {
            DataCache.SetObject(key, value);
            SaveData();
        }
    }
}
