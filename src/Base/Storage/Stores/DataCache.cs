namespace Kiv;

using System.Globalization;
using System.Text;
using Hexmarch;

/// <summary>What this device remembers, whoever plays: language, display, sound, lists of servers.</summary>
public sealed class DataCache : KeyValueStore<DataCache>, IStoreKind
{
    public static string FileName => "DataCache";
    public static bool KeepsDefaults => false;

    public static void Load() => ReadFile();
}

/// <summary>What belongs to the player who is signed in: profile, progress, own maps. Each player has a file.</summary>
public sealed class PlayerCache : KeyValueStore<PlayerCache>, IStoreKind
{
    private static string _key = "";

    public static string FileName => _key + "PlayerCache";
    public static bool KeepsDefaults => true;

    public static void Load(string uuid)
    {
        _key = InFileName(uuid);
        ReadFile();
    }

    /// <summary>Letters and digits stand for themselves, a space is "+", every other byte "%2f" and the like.</summary>
    private static string InFileName(string id)
    {
        var name = new StringBuilder();
        foreach (var part in Encoding.UTF8.GetBytes(id))
        {
            if (char.IsAsciiLetterOrDigit((char)part) || "*-._".Contains((char)part))
                name.Append((char)part);
            else if (part == ' ')
                name.Append('+');
            else
                name.Append(CultureInfo.InvariantCulture, $"%{part:x2}");
        }
        return name.ToString();
    }
}
