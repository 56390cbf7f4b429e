namespace Game.ClientServer;

using Hexmarch;

/// <summary>What the rules need of a match map's file. It is decoded once and shared by all rooms on that map.</summary>
internal sealed class MatchArchive
{
    private static readonly Dictionary<string, MatchArchive> Loaded = [];

    private readonly Json _data;

    private MatchArchive(SavedMap entries)
    {
        _data = Json.Parse(PackedBytes.Read<string>(entries["data"]));
        Roads = PackedBytes.Read<object?[]>(entries["r"]);
        Land = PackedBytes.Read<object?[]>(entries["a"]);
        Elements = PackedBytes.Read<object?[]>(entries["info"]);
        Events = entries.TryGetValue("events", out var events) ? PackedBytes.Read<object?[]>(events) : null;

        var blocks = PackedBytes.Read<object?[]>(entries["b"]).Cast<object?[]>().ToList();
        int Extent(int axis) => 2 * blocks.Max(block => Math.Abs(Convert.ToInt32(block[axis])));
        Size = new(Extent(0), Extent(1));
    }

    public object?[] Roads { get; }
    public object?[] Land { get; }
    public object?[] Elements { get; }
    public object?[]? Events { get; }
    public Vector2Int Size { get; }

    public static MatchArchive Load(string path)
    {
        if (!Loaded.TryGetValue(path, out var archive))
            Loaded[path] = archive = new(MapArchive.Check(new(ManagedZip.Read(File.ReadAllBytes(path)))));
        return archive;
    }

    /// <summary>The map's seats and settings, as a copy that the caller may change.</summary>
    public Json CopyData() => _data.Copy();
}
