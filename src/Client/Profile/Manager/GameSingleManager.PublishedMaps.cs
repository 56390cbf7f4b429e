namespace Game.Managers;

using Hexmarch;
using Kiv;

// Maps on their way to and from the workshop. Their entries are among the local maps.
public sealed partial class GameSingleManager
{
    /// <summary>
    /// In the entry of a workshop map: the time of the version from which it comes, and whether it is still the same. Such a copy is
    /// all that its author has when the server loses the map.
    /// </summary>
    public const string Version = "version",
        Published = "published";

    /// <summary>What the player reads when <see cref="DownloadCustomMap(string, int, Action{string})"/> fails.</summary>
    public const string DownloadNotice = "WORKSHOP_DOWNLOAD_FAILED";

    /// <summary>The local entry of a workshop map; null when this device has none.</summary>
    public Json? GetLocalMapOf(string no) =>
        GetLocalMaps().FirstOrDefault(local => no.Length > 0 && local["no"].Text == no);

    /// <summary>
    /// The local entry of a workshop map, made on first use, and anew when the workshop has a newer version. The editor downloads the
    /// file.
    /// </summary>
    /// <param name="keepsDraft">a changed copy of a former version stays, and counts as one of the present version</param>
    public Json CopyCustomMap(Json map, bool keepsDraft = true)
    {
        var no = map["map_no"];
        var version = map["version_time"];
        if (GetLocalMapOf(no.Text) is { } known)
        {
            if (!IsOlder(known, map))
                return known;
            if (keepsDraft && !IsUnchanged(known))
            {
                known.Remove(Published);
                SaveLocalMap(known.With(Version, version));
                return known;
            }
            DelLocalMap(known["id"].Int);
        }
        var entry = Json.Object()
            .With("id", NextLocalMapId())
            .With("no", no)
            .With("name", map["title"])
            .With("desc", map["desc"])
            .With("type", map["type"])
            .With("classes", map["stage"].Exists ? map["stage"] : map["classes"])
            .With("check", false)
            .With("success", false)
            .With("data", map["data"].Copy())
            .With("tags", map["tags"].Copy());
        if (version.Exists)
            entry.With(Version, version).With(Published, true);
        SaveLocalMap(entry);
        return entry;
    }

    /// <summary>The player has changed this map and the workshop has a newer version of it, from another device.</summary>
    public bool HasOldDraftOf(Json map) =>
        GetLocalMapOf(map["map_no"].Text) is { } local && IsOlder(local, map) && !IsUnchanged(local);

    /// <summary>Work that a crash has left is a change, too.</summary>
    private static bool IsUnchanged(Json entry) =>
        entry[Published].Flag && !File.Exists(LocalMapFile(entry["id"].Int) + UnsavedEnding);

    private static bool IsOlder(Json local, Json map) =>
        local[Version].Exists && DateTools.GetDate(local[Version].Int) < DateTools.GetDate(map["version_time"].Int);

    /// <summary>The version gets its time from the next list of the workshop.</summary>
    public void MarkPublished(int id, string no)
    {
        if (GetLocalMap(id) is not { } entry)
            return;
        entry.Remove(Version);
        SaveLocalMap(entry.With("no", no).With(Published, true));
    }

    /// <param name="maps">the player's maps as the workshop lists them</param>
    public void LearnVersions(Json maps)
    {
        var versions = maps.ToLookup(map => map["map_no"].Text, map => map["version_time"]);
        var entries = GetLocalMaps();
        var unknown = entries.Where(entry => !entry.Has(Version) && versions.Contains(entry["no"].Text)).ToList();
        if (unknown.Count == 0)
            return;
        unknown.ForEach(entry => entry[Version] = versions[entry["no"].Text].First());
        SaveLocalMaps(entries);
    }

    /// <summary>The workshop map is deleted. An unchanged copy goes with it, and a draft can be published as a new map.</summary>
    public void ForgetPublished(string no)
    {
        if (GetLocalMapOf(no) is not { } entry)
            return;
        if (IsUnchanged(entry))
            DelLocalMap(entry["id"].Int);
        else
            SaveLocalMap(entry.With("no", ""));
    }

    /// <summary>Uploads a map's file as the workshop map <paramref name="no"/>.</summary>
    /// <param name="keepsEntry">false to take it off the local list once it is uploaded</param>
    public void UploadLocalMap(int id, string no, Action<string> callback, bool keepsEntry = false)
    {
        CheckLocalMapFile(id);
        Manager.UploadMap(
            LocalMapFile(id),
            no,
            (success, _) =>
            {
                // The map is announced after its picture: a list that came first would cache the former picture.
                if (success)
                    Manager.UploadMapThumb(Global.LocalMapThumbWithId($"{id}"), no, (_, _) => Finish());
                else
                    callback(Refusal.UploadFailed);
            }
        );

        void Finish()
        {
            if (!keepsEntry)
                DelLocalMap(id);
            callback(Refusal.None);
        }
    }

    public void DownloadCustomMap(string no, int id, Action<string> callback) =>
        DownloadCustomMap(no, LocalMapFile(id), callback);

    /// <param name="version">the time of the version that all players of a room have; the latest when 0</param>
    public void DownloadCustomMap(string no, string path, Action<string> callback, int version = 0)
    {
        var download = Manager.DownloadMap(
            no,
            path,
            (success, _) => callback(success ? Refusal.None : Refusal.DownloadFailed),
            version
        );
        GameCenter.single.StartRoutine(download);
    }
}
