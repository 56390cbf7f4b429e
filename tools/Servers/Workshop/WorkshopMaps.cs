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
    /// Takes a map's file. That of a published map is only set aside: it replaces the present one together with the
    /// map's data, when the owner calls <see cref="Update"/>.
    /// </summary>
    public void Receive(string no, byte[] file) =>
        database.Transaction(() =>
            storage.Write(Find(no) is { IsPublished: true } ? ObjectStore.PendingMaps : ObjectStore.Maps, no, file)
        );

    /// <summary>
    /// Null when that version is no longer kept. The game stores the file under the version, so no other one will do.
    /// </summary>
    public FileStream? OpenVersion(string no, long version) =>
        database.Transaction(() =>
            Find(no)?.VersionTime == version
                ? storage.Open(ObjectStore.Maps, no)
                : storage.Open(ObjectStore.FormerMaps, ObjectStore.VersionName(no, version))
        );

    public void Publish(WorkshopMap map)
    {
        if (storage.Read(ObjectStore.Maps, map.No) is null)
            throw new Refusal("map_file_missing");
        database.Execute($"UPDATE maps SET published = 1 WHERE no = {map.No}");
    }

    public void Update(WorkshopMap map, MapVersion version, bool resetLeaderboard)
    {
        var file = storage.Read(ObjectStore.PendingMaps, map.No);
        // Players cache a map's file by this time, so it must rise with each file, even within one second.
        var versionTime = file is null ? map.VersionTime : Math.Max(time.Seconds(), map.VersionTime + 1);
        Describe(map, version);
        database.Execute(
            $"UPDATE maps SET data = {version.Data}, app_version = {version.AppVersion}, version_time = {versionTime} WHERE no = {map.No}"
        );
        database.Execute(
            $"DELETE FROM map_marks WHERE map = {map.No} AND kind IN ({MapMark.PlayedCurrent}, {MapMark.WonCurrent})"
        );
        if (resetLeaderboard)
            leaderboards.Clear(map.Leaderboard);
        if (file is not null)
        {
            SetAside(map);
            storage.Write(ObjectStore.Maps, map.No, file);
            storage.Delete(ObjectStore.PendingMaps, map.No);
        }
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
        SetAside(map);
        storage.Delete(ObjectStore.Maps, map.No);
        storage.Delete(ObjectStore.PendingMaps, map.No);
        storage.Delete(ObjectStore.Thumbnails, map.No + ".png");
    }

    /// <summary>For the rooms that were made with this version.</summary>
    private void SetAside(WorkshopMap map)
    {
        var now = time.GetUtcNow();
        // There may be many, and all others wait meanwhile.
        if (now - _cleanedAt > TimeSpan.FromHours(1))
        {
            _cleanedAt = now;
            storage.DeleteOld(ObjectStore.FormerMaps, now - TimeSpan.FromDays(1));
        }
        if (storage.Read(ObjectStore.Maps, map.No) is { } file)
            storage.Write(ObjectStore.FormerMaps, ObjectStore.VersionName(map.No, map.VersionTime), file);
    }

    private string FreeNumber()
    {
        while (true)
        {
            var no = $"{RandomNumberGenerator.GetInt32(FirstNumber, LastNumber + 1)}";
            if (Find(no) is null && storage.Read(ObjectStore.Maps, no) is null)
                return no;
        }
    }
}
