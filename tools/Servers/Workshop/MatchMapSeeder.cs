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
            }
        });

    private static void Seed(DevelopmentServer server, string no, byte[] file)
    {
        var maps = server.Maps;
        var known = maps.Find(no);
        if (known is not null && file.SequenceEqual(server.Storage.Read(ObjectStore.Maps, no) ?? []))
        {
            return;
        }

        var data = Json.Parse(PackedBytes.Read<string>(SavedMap.Read(file)["data"]));
        var title = server.Options.Settings.MapTitles.GetValueOrDefault(no, no);
        var version = new MapVersion(title, Description: "", data, Tags: Json.List(), AppVersion: "");
        maps.Receive(no, file);
        if (known is null)
        {
            maps.Publish(maps.Create(Accounts.SystemId, Battle, Battle, version, no));
        }
        else
        {
            maps.Update(known, version, resetLeaderboard: false);
        }
    }
}
