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
    DailyCopies copies,
    TimeProvider time
)
{
    private const int FirstNumber = 10_000_000;
    private const int LastNumber = 99_999_999;

    /// <summary>The game sells fewer places.</summary>
    private const int MostOfAnAuthor = 200;

    /// <summary>More than an upload leaves behind, but few: everybody else's would wait while thousands of a stranger's files are deleted.</summary>
    private const int DeletedTogether = 20;

    public WorkshopMap? Find(string no) =>
        database.Query($"SELECT * FROM maps WHERE no = {no}", WorkshopMap.Read).FirstOrDefault();

    public WorkshopMap Published(string no) => Find(no) is { IsPublished: true } map ? map : throw Refusal.NotFound();

    public WorkshopMap OwnedBy(Account player, string no)
    {
        var map = Find(no) ?? throw Refusal.NotFound();
        return map.Owner == player.Id ? map : throw new Refusal("not_owner");
    }

    /// <summary>
    /// Refuses an author who has as many maps as one can have, published or not. What was begun a day ago and never published does not
    /// count any more.
    /// </summary>
    public void RequireRoomForAnother(Account author)
    {
        var dayAgo = time.Seconds() - 24 * 3600;
        database
            .Query(
                $"SELECT * FROM maps WHERE owner = {author.Id} AND NOT published AND create_time < {dayAgo} LIMIT {DeletedTogether}",
                WorkshopMap.Read
            )
            .ForEach(Delete);
        if (database.Number($"SELECT COUNT(*) FROM maps WHERE owner = {author.Id}") >= MostOfAnAuthor)
            throw new Refusal("too_many_maps");
    }

    /// <summary>Adds an unpublished map under a random number.</summary>
    public WorkshopMap Create(string owner, string type, string classes, MapVersion version, string? no = null)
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
        return Find(no)!;
    }

    /// <summary>
    /// Takes a map's file. That of a published map gets a version of its own, which begins when the owner calls
    /// <see cref="Update"/>.
    /// </summary>
    public void Receive(string no, byte[] file)
    {
        DeleteFormerFiles();
        database.Transaction(() =>
        {
            var map = Find(no) ?? throw Refusal.NotFound();
            var version = map.IsPublished ? NextVersion(map) : map.VersionTime;
            KeepFiles(no);
            database.Execute($"INSERT OR REPLACE INTO map_uploads VALUES ({no}, {version})");
            storage.Write(ObjectStore.Maps, FileName(no, version), file);
        });
    }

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
        using var file =
            storage.Open(ObjectStore.Maps, FileName(map.No, map.VersionTime)) ?? throw new Refusal("map_file_missing");
        database.Execute($"UPDATE maps SET published = 1 WHERE no = {map.No}");
    }

    public void Update(WorkshopMap map, MapVersion version, bool resetLeaderboard)
    {
        KeepFiles(map.No);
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
        if (!resetLeaderboard)
            return;
        leaderboards.Clear(map.Leaderboard);
        database.Execute($"UPDATE maps SET ranked_since = version_time WHERE no = {map.No}");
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
        KeepFiles(map.No);
        database.Execute($"DELETE FROM maps WHERE no = {map.No}");
        leaderboards.Clear(map.Leaderboard);
        storage.Delete(ObjectStore.Thumbnails, map.No + ".png");
    }

    /// <summary>
    /// In earlier versions a file's name was only the number of its map, and files that waited for their owner's update were in a
    /// folder of their own. Those of maps that the database does not know stay: it may be the wrong one.
    /// </summary>
    public void TakeOverOldFiles()
    {
        const string Pending = "pending";
        foreach (var no in storage.Names(ObjectStore.Maps).Where(name => !name.Contains('-')))
        {
            if (Find(no) is not { } map)
                continue;
            storage.Write(ObjectStore.Maps, FileName(no, map.VersionTime), storage.Read(ObjectStore.Maps, no)!);
            storage.Delete(ObjectStore.Maps, no);
        }
        foreach (var no in storage.Names(Pending).Where(no => Find(no) is not null))
        {
            Receive(no, storage.Read(Pending, no)!);
            storage.Delete(Pending, no);
        }
    }

    private static string FileName(string no, long version) => $"{no}-{version}";

    /// <summary>Players cache a map's file by this time, so it must rise with each file, even within one second.</summary>
    private long NextVersion(WorkshopMap map) => Math.Max(time.Seconds(), map.VersionTime + 1);

    /// <summary>
    /// A room plays the version with which it was made, so the files that a change may replace stay for a day. And the operator may put back a
    /// copy of the database that names them, so they stay a day longer than the last such copy.
    /// </summary>
    private void KeepFiles(string no) =>
        database.Execute(
            $"""
            INSERT OR REPLACE INTO map_former_files
            SELECT no, version_time, {time.Seconds()} FROM maps WHERE no = {no}
            UNION SELECT map, version, {time.Seconds()} FROM map_uploads WHERE map = {no}
            """
        );

    /// <summary>Deletes some former versions, and some that were replaced before they began.</summary>
    private void DeleteFormerFiles()
    {
        var unneeded = copies.GoBackTo - 24 * 3600;
        var former = database.Query(
            $"""
            SELECT map, version,
              EXISTS (SELECT * FROM maps WHERE no = former.map AND version_time = former.version)
                OR EXISTS (SELECT * FROM map_uploads WHERE map = former.map AND version = former.version) AS is_needed
            FROM map_former_files AS former WHERE time < {unneeded} LIMIT {DeletedTogether}
            """,
            row => (Map: row.Text("map"), Version: row.Number("version"), IsNeeded: row.Number("is_needed") > 0)
        );
        foreach (var (map, version, isNeeded) in former)
        {
            if (!isNeeded)
                storage.Delete(ObjectStore.Maps, FileName(map, version));
            database.Execute(
                $"DELETE FROM map_former_files WHERE map = {map} AND version = {version} AND time < {unneeded}"
            );
        }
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
