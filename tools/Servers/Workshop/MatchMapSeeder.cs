namespace Hexmarch.Servers;

/// <summary>Rooms are made from workshop maps only, so the game's match maps are published at every start.</summary>
internal static class MatchMapSeeder
{
    private const string Battle = "battle";

    public static void Seed(DevelopmentServer server) =>
        server.Database.Transaction(() =>
        {
            var files = Directory.GetFiles(Path.Combine(server.Options.ContentFolder, "match"));
            // Lists show the newest map first.
            foreach (var path in files.OrderDescending(StringComparer.Ordinal))
            {
                Seed(server, Path.GetFileName(path), File.ReadAllBytes(path));
                SeedThumbnail(server, Path.GetFileName(path));
            }
        });

    private static void Seed(DevelopmentServer server, string no, byte[] file)
    {
        var maps = server.Maps;
        var known = maps.Find(no);
        var title = server.Options.Settings.MapTitles.GetValueOrDefault(no, no);
        var isSame = known is not null && file.SequenceEqual(maps.ReadFile(known) ?? []);
        if (isSame && known!.Version.Title == title)
            return;

        var data = Json.Parse(PackedBytes.Read<string>(SavedMap.Read(file)["data"]));
        var version = new MapVersion(title, Description: "", data, Tags: Json.List(), AppVersion: "");
        var map = known ?? maps.Create(Accounts.SystemId, Battle, Battle, version, no);
        maps.Receive(no, file);
        if (known is null)
            maps.Publish(map);
        else
            maps.Update(map, version, resetLeaderboard: false);
    }

    /// <summary>The menu's picture of the map. It is a JPG, but the client tells a picture's format by its content.</summary>
    private static void SeedThumbnail(DevelopmentServer server, string no)
    {
        var pictures = Path.Combine(server.Options.ContentFolder, "mapPictures");
        if (!Directory.Exists(pictures))
            return;
        if (Directory.EnumerateFiles(pictures, $"match-{no}.*").FirstOrDefault() is { } picture)
            server.Storage.Write(ObjectStore.Thumbnails, $"{no}.png", File.ReadAllBytes(picture));
    }
}
