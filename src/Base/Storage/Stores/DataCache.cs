namespace Kiv;

using System.Globalization;
using System.Text;
using Hexmarch;

/// <summary>The device's store, shared by all players: language, display, sound, server lists.</summary>
public sealed class DataCache : KeyValueStore<DataCache>, IStoreKind
{
    public static string FileName => "DataCache";
    public static bool KeepsDefaults => false;

    public static void Load() => ReadFile();
}

/// <summary>The signed-in player's store: profile, progress, own maps. Each player has a separate file.</summary>
public sealed class PlayerCache : KeyValueStore<PlayerCache>, IStoreKind
{
    private const string Name = "PlayerCache";
    private static string _key = "";

    public static string FileName => _key + Name;
    public static bool KeepsDefaults => true;

    /// <summary>A player goes on with what another has.</summary>
    public static void Copy(string from, string to)
    {
        if (Exists(from))
            SafeFile.Write(FileOf(to), SafeFile.Read(FileOf(from)));
    }

    /// <summary>Whoever was here last, of the accounts with this suffix; null when there is none.</summary>
    public static string? FindLast(string suffix) =>
        Directory
            .GetFiles(Machine.DataFolder, $"*{suffix}{Name}")
            .OrderBy(File.GetLastWriteTimeUtc)
            .Select(file => Path.GetFileName(file)[..^Name.Length])
            .LastOrDefault(name => name[..^suffix.Length].All(char.IsAsciiDigit));

    /// <summary>Whether this player has played on this device.</summary>
    public static bool Exists(string uuid) => File.Exists(FileOf(uuid));

    public static void Load(string uuid)
    {
        var former = _key;
        _key = EncodeFileName(uuid);
        try
        {
            ReadFile();
        }
        catch (FileInUseException)
        {
            _key = former;
            throw;
        }
    }

    private static string FileOf(string uuid) => Path.Combine(Machine.DataFolder, EncodeFileName(uuid) + Name);

    /// <summary>
    /// URL-encodes the id: letters and digits stay, a space becomes "+", other bytes become "%2f" and the like.
    /// </summary>
    private static string EncodeFileName(string id)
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
