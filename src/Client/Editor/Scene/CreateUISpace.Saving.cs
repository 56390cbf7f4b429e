namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;
using Kiv;

// Where each kind of map is written.
public partial class CreateUISpace
{
    private const string UnsavedRecord = "record";

    /// <summary>The kind of the maps that <see cref="LoadOfficial(int)"/> opens.</summary>
    public MapType mapType = MapType.Challenge;

    /// <summary>The file of <see cref="SaveImage"/>.</summary>
    public string imagePath = "";

    /// <summary>The next free name among the files of a match mode: "12-1", "12-2" and so on.</summary>
    public static string NextMatchZipName(IEnumerable<string>? existing, int mapId)
    {
        var stem = $"{mapId}";
        var highest = 0;
        foreach (var name in (existing ?? []).Select(name => name.Trim()))
        {
            var dash = name.LastIndexOf('-');
            if (dash < 1 || !int.TryParse(name[(dash + 1)..], out var number))
                continue;
            stem = name[..dash];
            highest = Math.Max(highest, number);
        }
        return $"{stem}-{highest + 1}";
    }

    /// <summary>Only the row in memory learns of the file.</summary>
    public static void AppendMatchZipToBytes(int mapId, string zipId)
    {
        if (zipId.Length > 0 && GameCoreManager.single.GetMatchMap(mapId) is { } mode)
            mode.MapFiles = [.. (mode.MapFiles ?? []).Union([zipId])];
    }

    public void SaveImage() => ThumbCamera.SaveThumb(Draft, imagePath);

    /// <summary>
    /// Puts the map among the game's own: an own map as one that the tables may name by its id, a castle in the place of
    /// the game's castle. Throws when it cannot.
    /// </summary>
    public void SaveOfficial(Json map)
    {
        if (_mapType != MapType.Local)
        {
            Save(map);
            return;
        }
        if (_isCastle)
        {
            AddContent(map, Global.CastleMapWithId(GameSingleManager.GameCastle));
            return;
        }
        var file = Global.OfficialMapWithId(map["id"].Text);
        AddContent(map, file);
        Page.Send(CreateSystemMessage.NewContent, ContentMaps.NameOf(file));
    }

    /// <summary>Writes the map where its kind belongs. Throws when it cannot.</summary>
    private void Save(Json map)
    {
        switch (_mapType)
        {
            case MapType.Single:
                WriteContent(map, Global.SingleMapWithId(map["id"].Text));
                break;
            case MapType.Challenge or MapType.Endless:
                WriteContent(map, Global.OfficialMapWithId(map["no"].Text));
                break;
            case MapType.Local:
                SaveLocal(map);
                break;
            case MapType.Custom:
                MapFile.Save(Draft, map["data"], Global.LocalMapWithId(map["id"].Text));
                break;
            case MapType.Match:
                SaveMatch(map);
                break;
            default:
                throw new InvalidOperationException($"a map of the kind {_mapType} has no file to write");
        }
    }

    /// <summary>Unsaved work holds the record, too: its name, goal and rules are changed here.</summary>
    private void WriteUnsaved(string path)
    {
        var file = MapFile.Write(Draft, _map["data"]);
        file[UnsavedRecord] = PackedBytes.Write(_map.ToString());
        MapFile.Save(file, path);
    }

    private void LoadUnsaved(SavedMap file)
    {
        MapFile.Load(Draft, file);
        if (!file.TryGetValue(UnsavedRecord, out var entry))
            return;
        var record = Json.Parse(PackedBytes.Read<string>(entry));
        foreach (var key in (string[])["name", "desc", "type", "classes", "data"])
            _map[key] = record[key];
        ShowMap(_map);
    }

    /// <summary>A map that was only looked at or tested keeps its file, and so its plan.</summary>
    private void WriteContent(Json map, string path)
    {
        if (Draft.HasChanges || !File.Exists(path))
            AddContent(map, path);
    }

    private void AddContent(Json map, string path) => ContentMaps.Save(MapFile.Write(Draft, map["data"]), path);

    private string LocalFileOf(Json map) =>
        _isCastle ? Global.CastleMapWithId(map["id"].Text) : Global.LocalMapWithId(map["id"].Text);

    private void SaveLocal(Json map)
    {
        ThumbCamera.SaveThumb(Draft, Global.LocalMapThumbWithId(map["id"].Text));
        MapTags.SaveTags(map, Terrain.blockList.Count);
        if (_isCastle)
        {
            ChooseKeep(map.ObjectAt("data"));
            WriteContent(map, LocalFileOf(map));
        }
        else
        {
            var file = MapFile.Write(Draft, map["data"]);
            MapMarks.Renew(map, file, _savedMap, _savedFile, hasPassed: map["check"].Flag);
            MapFile.Save(file, LocalFileOf(map));
            _savedFile = file;
            map.Remove(GameSingleManager.Published);
        }
        Profile.SaveLocalMap(map);
    }

    /// <summary>A raid has to destroy the castle's first capital, unless its rules name another building.</summary>
    private void ChooseKeep(Json data)
    {
        var named = MapPaths.ParseCell(data[MapFile.Keep].Text);
        if (named is { } cell && Draft.Elements.GetElementInfo(cell) is not null)
            return;
        var keep = Draft.Elements.Records.FirstOrDefault(record =>
            MapElements.IsCapital(MapElements.DefinitionOf(record.Value))
        );
        data[MapFile.Keep] = keep.Value is null ? "" : MathTools.ToString(keep.Key);
    }

    private void SaveMatch(Json map)
    {
        var data = map.ObjectAt("data");
        foreach (var (key, usual) in new[] { ("statusShow", true), ("viewShow", true), ("infinite", false) })
        {
            if (!data.Has(key))
                data[key] = usual;
        }
        // A match takes its rules from the table of modes.
        data.Remove("mapConfig");

        var modeId = map["id"].Int;
        var isNew = map["no"].Text.Length == 0;
        if (isNew)
        {
            map["no"] = NextMatchZipName(GameCoreManager.single.GetMatchMap(modeId)?.MapFiles, modeId);
            LogTools.Process("[CreateUISpace] Save Match new zip: mapId={0} zipId={1}", [modeId, map["no"].Text]);
        }
        var file = Global.MatchMapWithId(map["no"].Text);
        WriteContent(map, file);
        AppendMatchZipToBytes(modeId, map["no"].Text);
        if (isNew)
            Page.Send(CreateSystemMessage.NewContent, ContentMaps.NameOf(file));
    }
}
