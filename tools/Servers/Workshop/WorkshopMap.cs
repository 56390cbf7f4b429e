namespace Hexmarch.Servers;

/// <summary>
/// What an author sends with each version of a map. <paramref name="Data"/> and <paramref name="Tags"/> are kept
/// unchanged. The servers pass the data on without reading it.
/// </summary>
public sealed record MapVersion(string Title, string Description, Json Data, Json Tags, string AppVersion);

/// <summary>A map of the workshop. Until it is published only its owner knows of it.</summary>
public sealed record WorkshopMap(
    long Id,
    string No,
    string Owner,
    bool IsPublished,
    string Type,
    string Classes,
    MapVersion Version,
    long Starts,
    long CreateTime,
    long UpdateTime,
    long VersionTime,
    long RankedSince
)
{
    public string Leaderboard => $"custom-{No}";

    internal static WorkshopMap Read(Database.Row row) =>
        new(
            Id: row.Number("id"),
            No: row.Text("no"),
            Owner: row.Text("owner"),
            IsPublished: row.Number("published") != 0,
            Type: row.Text("type"),
            Classes: row.Text("classes"),
            Version: new(
                row.Text("title"),
                row.Text("description"),
                // A page of maps can have 100,000 values, and a class may open it at the same moment.
                Json.Unread(row.Text("data")),
                row.Document("tags"),
                row.Text("app_version")
            ),
            Starts: row.Number("starts"),
            CreateTime: row.Number("create_time"),
            UpdateTime: row.Number("update_time"),
            VersionTime: row.Number("version_time"),
            RankedSince: row.Number("ranked_since")
        );
}

/// <summary>
/// What a player has done with a map. Each counts once per player; the "current" ones start again with each version.
/// </summary>
public enum MapMark
{
    Like,
    Collect,
    Feedback,
    Played,
    Won,
    PlayedCurrent,
    WonCurrent,
}

/// <summary>Which published maps to list. Empty texts and no tags select all.</summary>
public sealed record MapQuery(Account Viewer)
{
    public string Classes { get; init; } = "";
    public string Type { get; init; } = "";

    /// <summary>Part of the title, or the whole map number.</summary>
    public string Keyword { get; init; } = "";
    public string Owner { get; init; } = "";

    /// <summary>A map must have all of them.</summary>
    public IReadOnlyList<string> Tags { get; init; } = [];
    public bool OnlyCollected { get; init; }
    public bool OnlyFollowed { get; init; }

    /// <summary>The most liked, collected and played come first; otherwise the newest.</summary>
    public bool ByPopularity { get; init; }

    public int Page { get; init; } = 1;
    public int Size { get; init; } = int.MaxValue;
}
