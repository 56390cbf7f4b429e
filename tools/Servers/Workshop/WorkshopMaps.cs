namespace Hexmarch.Servers;

using System.Security.Cryptography;

/// <summary>
/// The workshop's maps from creation to deletion. Callers check ownership with <see cref="OwnedBy"/>.
/// </summary>
public sealed partial class WorkshopMaps(
    Database database,
    Accounts accounts,
    ObjectStore storage,
    Leaderboards leaderboards,
    TimeProvider time
)
{
    private const int FirstNumber = 10_000_000;
    private const int LastNumber = 99_999_999;

    /// <summary>The game sells fewer places.</summary>
    private const int MostOfAnAuthor = 200;

    private DateTimeOffset _cleanedAt;

    public WorkshopMap? Find(string no) =>
        database.Query($"SELECT * FROM maps WHERE no = {no}", WorkshopMap.Read).FirstOrDefault();

    public WorkshopMap Published(string no) => Find(no) is { IsPublished: true } map ? map : throw Refusal.NotFound();

    public WorkshopMap OwnedBy(Account player, string no)
    {
        var map = Find(no) ?? throw Refusal.NotFound();
        return map.Owner == player.Id ? map : throw new Refusal("not_owner");
    }

    /// <summary>Refuses an author who has as many maps as one can have, published or not.</summary>
    public void RequireRoomForAnother(Account author)
    {
        if (database.Number($"SELECT COUNT(*) FROM maps WHERE owner = {author.Id}") >= MostOfAnAuthor)
            throw new Refusal("too_many_maps");
    }

    /// <summary>Adds an unpublished map under a random number.</summary>
    /// <param name="address">From where it comes; null for the server's own.</param>
    public WorkshopMap Create(
        string owner,
        string type,
        string classes,
        MapVersion version,
        string? no = null,
        string? address = null
    )
    {
        no ??= FreeNumber();
        var now = time.Seconds();
        database.Execute(
            $"""
            INSERT INTO maps (no, owner, type, classes, title, description, data, tags, app_version,
                              create_time, update_time, version_time)
            VALUES ({no}, {owner}, {type}, {classes}, {version.Title}, {version.Description}, {version.Data},
                    {version.Tags}, {version.AppVersion}, {now}, {now}, {now})
            """
        );
        if (address is not null)
            database.Execute($"INSERT INTO map_addresses VALUES ({no}, {address})");
        return Find(no)!;
    }

    /// <summary>
    /// Takes a map's file. That of a published map gets a version of its own, which begins when the owner calls
    /// <see cref="Update"/>.
    /// </summary>
    public void Receive(string no, byte[] file) =>
        database.Transaction(() =>
        {
            CleanUp();
            var map = Find(no) ?? throw Refusal.NotFound();
            var version = map.IsPublished ? NextVersion(map) : map.VersionTime;
            storage.Write(ObjectStore.Maps, FileName(no, version), file);
            database.Execute($"INSERT OR REPLACE INTO map_uploads VALUES ({no}, {version})");
        });

    /// <summary>
    /// Null when that version is no longer kept, or has not begun. Without one, the present version is meant. Games keep each version
    /// that they have downloaded for good, so nobody gets a file that its author can still replace.
    /// </summary>
    public FileStream? Open(string no, long? version)
    {
        var map = Find(no);
        if (map is { IsPublished: false } || version > map?.VersionTime)
            return null;
        return (version ?? map?.VersionTime) is { } known ? storage.Open(ObjectStore.Maps, FileName(no, known)) : null;
    }

    public byte[]? ReadFile(WorkshopMap map) => storage.Read(ObjectStore.Maps, FileName(map.No, map.VersionTime));

    public void Publish(WorkshopMap map)
    {
        using var file = storage.Open(ObjectStore.Maps, FileName(map.No, map.VersionTime));
        if (file is null)
            throw new Refusal("map_file_missing");
        database.Execute($"UPDATE maps SET published = 1 WHERE no = {map.No}");
    }

    public void Update(WorkshopMap map, MapVersion version, bool resetLeaderboard)
    {
        Describe(map, version);
        database.Execute(
            $"""
            UPDATE maps
            SET data = {version.Data}, app_version = {version.AppVersion},
                version_time = IFNULL((SELECT version FROM map_uploads WHERE map = no), version_time)
            WHERE no = {map.No}
            """
        );
        database.Execute(
            $"DELETE FROM map_marks WHERE map = {map.No} AND kind IN ({MapMark.PlayedCurrent}, {MapMark.WonCurrent})"
        );
        if (resetLeaderboard)
            leaderboards.Clear(map.Leaderboard);
        KeepForADay(map);
    }

    /// <summary>Changes title, description and tags, which makes no new version.</summary>
    public void Describe(WorkshopMap map, MapVersion version) =>
        database.Execute(
            $"""
            UPDATE maps
            SET title = {version.Title}, description = {version.Description}, tags = {version.Tags}, update_time = {time.Seconds()}
            WHERE no = {map.No}
            """
        );

    public void Delete(WorkshopMap map)
    {
        database.Execute($"DELETE FROM maps WHERE no = {map.No}");
        leaderboards.Clear(map.Leaderboard);
        KeepForADay(map);
        storage.Delete(ObjectStore.Thumbnails, map.No + ".png");
    }

    /// <summary>
    /// In earlier versions a file's name was only the number of its map, and files that waited for their owner's update were in a
    /// folder of their own.
    /// </summary>
    public void TakeOverOldFiles()
    {
        const string Pending = "pending";
        foreach (var no in storage.Names(ObjectStore.Maps).Where(name => !name.Contains('-')))
        {
            if (Find(no) is { } map)
                storage.Write(ObjectStore.Maps, FileName(no, map.VersionTime), storage.Read(ObjectStore.Maps, no)!);
            storage.Delete(ObjectStore.Maps, no);
        }
        foreach (var no in storage.Names(Pending).Where(no => Find(no) is not null))
            Receive(no, storage.Read(Pending, no)!);
        storage.DeleteFolder(Pending);
    }

    private static string FileName(string no, long version) => $"{no}-{version}";

    /// <summary>Players cache a map's file by this time, so it must rise with each file, even within one second.</summary>
    private long NextVersion(WorkshopMap map) => Math.Max(time.Seconds(), map.VersionTime + 1);

    /// <summary>A room plays the version with which it was made.</summary>
    private void KeepForADay(WorkshopMap map) =>
        storage.Touch(ObjectStore.Maps, FileName(map.No, map.VersionTime), time.GetUtcNow());

    /// <summary>Deletes former versions, and those that were replaced before they began.</summary>
    private void CleanUp()
    {
        var now = time.GetUtcNow();
        // There may be many, and all others wait meanwhile.
        if (now - _cleanedAt < TimeSpan.FromHours(1))
            return;
        _cleanedAt = now;
        var present = database.Query(
            $"SELECT no, version_time AS version FROM maps UNION ALL SELECT map, version FROM map_uploads",
            row => FileName(row.Text("no"), row.Number("version"))
        );
        storage.DeleteOld(ObjectStore.Maps, now - TimeSpan.FromDays(1), except: present.ToHashSet());
    }

    private string FreeNumber()
    {
        while (true)
        {
            var no = $"{RandomNumberGenerator.GetInt32(FirstNumber, LastNumber + 1)}";
            if (Find(no) is null)
                return no;
        }
    }
}
