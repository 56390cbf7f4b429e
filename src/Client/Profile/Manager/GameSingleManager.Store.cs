namespace Game.Managers;

using System.Text;
using Hexmarch;
using Kiv;

// Access to the player store. Damaged data is reported and kept in a file of its own before anything replaces it.
public sealed partial class GameSingleManager
{
    private string? _notice;

    /// <summary>How many have been found since the start.</summary>
    private int _damagedValues;

    /// <summary>
    /// The text that tells of lost profile data, once; null when nothing was lost. The main menu asks for it: most
    /// losses are found at login, and a toast there would close with the title scene before it is read.
    /// </summary>
    public string? TakeNotice()
    {
        var notice = _notice;
        _notice = null;
        return notice;
    }

    private static int ReadInt(string key, int fallback = 0) => CacheTools.GetVal(key, fallback, player: true);

    private static string ReadText(string key, string fallback = "") => CacheTools.GetVal(key, fallback, player: true);

    private static Json ReadObject(string key) => ReadTree(key, Json.Object());

    private static Json ReadList(string key) => ReadTree(key, Json.List());

    private static Json ReadTree(string key, Json empty)
    {
        var text = ReadText(key, empty.ToString());
        if (text.Length == 0)
            return empty;
        if (Json.TryParse(text, out var tree) && tree.Kind == empty.Kind)
            return tree;
        SetAsideValue(key, text);
        Remember(key, empty);
        return empty;
    }

    /// <summary>A list of local maps or records. An entry without an id cannot be used and leaves the list.</summary>
    private static Json ReadEntries(string key)
    {
        var stored = ReadList(key);
        var usable = Json.List(stored.Where(entry => entry["id"].Exists));
        if (usable.Count == stored.Count)
            return stored;
        SetAsideValue(key, stored.ToString());
        Remember(key, usable);
        return usable;
    }

    private static int IndexOfId(Json entries, int id) => entries.ToList().FindIndex(entry => entry["id"].Int == id);

    private static Json? FindById(Json entries, int id) => entries.FirstOrDefault(entry => entry["id"].Int == id);

    private static bool Contains(Json numbers, int number) => numbers.Any(entry => entry.Int == number);

    private static void SetAsideValue(string key, string text)
    {
        var aside = SafeFile.NameForDamaged(Path.Combine(Machine.DataFolder, $"{PlayerCache.FileName}.{key}"));
        SafeFile.Write(aside, Encoding.UTF8.GetBytes(text));
        single._damagedValues++;
        PlatformLog.Error($"The profile's value \"{key}\" is damaged; it is kept as {aside}");
        ReportDamagedProfile(Refusal.DamagedProfile);
    }

    private static void ReportDamagedProfile(string text)
    {
        single._notice = text;
        TellPlayer(text);
    }

    /// <summary>Moves a map or record file out of the way when it cannot be unpacked. True when it did.</summary>
    private static bool SetAsideDamagedArchive(string path, string message)
    {
        if (!File.Exists(path))
            return false;
        try
        {
            SavedMap.Read(File.ReadAllBytes(path));
            return false;
        }
        catch (InvalidDataException error)
        {
            PlatformLog.Error(error, $"{path} is damaged; it is kept as {SafeFile.SetAside(path)}");
            TellPlayer(message);
            return true;
        }
    }

    private static void TellPlayer(string message) => Project.CurrentPage?.Send(SystemMessage.HalvexError, message);
}
