namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;
using Kiv;

// Where each kind of map is read. A player edits the selected local map, and editor mode opens the game's own maps too.
public partial class CreateUISpace
{
    private const string MapFailed = "地图载入失败";

    /// <summary>The record of the map: its name, kind, rules and tags.</summary>
    private Json _map = Json.Object();

    /// <summary>The record as it was loaded or last saved, and the file with it; null before the first save.</summary>
    private Json _savedMap = Json.Object();
    private SavedMap? _savedFile;

    private MapType _mapType = MapType.Local;
    private UnsavedWork? _unsaved;
    private bool _isCastle,
        _isLoaded;

    private static GameCoreManager Tables => GameCoreManager.single;

    /// <summary>
    /// What the page calls the kind of the map: "Castle" for the game's, "OwnCastle", or the name of its <see cref="MapType"/>.
    /// </summary>
    private string Kind =>
        !_isCastle ? $"{_mapType}"
        : _map["id"].Text == GameSingleManager.GameCastle ? "Castle"
        : "OwnCastle";

    /// <summary>Opens what the menu has chosen.</summary>
    private void LoadSelected()
    {
        var chosen = Profile.GetMapType();
        _isCastle = chosen == MapTypes.Castle;
        Action load = chosen switch
        {
            MapTypes.Single when Project.Editor => LoadSingle,
            MapTypes.Challenge when Project.Editor => LoadChallenge,
            MapTypes.Endless when Project.Editor => LoadEndless,
            MapTypes.Match when Project.Editor => LoadMatch,
            MapTypes.Custom when Project.Editor => LoadCustom,
            _ => LoadLocal,
        };
        load();
    }

    public void LoadLocal()
    {
        if (Profile.GetSelectLocalMap() is not { } map)
        {
            ReportMapError(MapFailed);
            return;
        }
        Begin(MapType.Local, map);
        // Only a copy of a workshop map has a number.
        if (map["no"] is { Exists: true, Text: { Length: > 0 } no })
            Download(no, Load);
        else
            Load();
    }

    public void LoadSingle() => LoadSingle(Profile.GetSelectSingleMapId());

    public void LoadChallenge() => LoadOfficial(MapType.Challenge, Profile.GetSelectChallengeMapId());

    public void LoadEndless() => LoadOfficial(MapType.Endless, Profile.GetSelectEndlessMapId());

    /// <summary>The map with this id among those of the scene's <see cref="mapType"/>.</summary>
    public void LoadOfficial(int mapId)
    {
        if (mapType == MapType.Single)
            LoadSingle(mapId);
        else
            LoadOfficial(mapType, mapId);
    }

    /// <summary>Without a selected file it is a new map of the selected mode.</summary>
    public void LoadMatch()
    {
        var zipId = Profile.GetSelectMatchZipId();
        var record = NewRecord(Profile.GetSelectMatchMapId(), zipId, Texts.Find($"MAP_FILE_{zipId}"));
        Begin(MapType.Match, record.With("classes", "match"));
        if (zipId.Length == 0)
            _isLoaded = true;
        else
            LoadBuiltIn(Global.MatchMapWithId(zipId));
    }

    public void LoadCustom()
    {
        var map = Profile.GetSelectCustomMap();
        LoadOnline(map.With("no", map["map_no"]));
    }

    public void LoadOnline(Json map)
    {
        Begin(MapType.Custom, map);
        Download(
            map["no"].Text,
            () =>
            {
                TryLoad(Global.LocalMapWithId(map["id"].Text));
                LoadEnd();
            },
            failed: LoadEnd
        );
    }

    private static Json NewRecord(int mapId, Json no, string name) =>
        Json.Object()
            .With("id", mapId)
            .With("no", no)
            .With("name", name)
            .With("desc", "")
            .With("type", "battle")
            .With("classes", "stage")
            .With("check", false)
            .With("success", false)
            .With("data", Json.Object())
            .With("tags", Json.List());

    private void LoadSingle(int mapId)
    {
        Begin(MapType.Single, NewRecord(mapId, mapId, NameIn("mapSingle", mapId)));
        LoadBuiltIn(Global.SingleMapWithId($"{mapId}"));
    }

    private void LoadOfficial(MapType kind, int mapId)
    {
        var row = kind == MapType.Endless ? (BaseMap?)Tables.GetEndlessMap(mapId) : Tables.GetChallengeMap(mapId);
        var table = kind == MapType.Endless ? "mapEndless" : "mapChallenge";
        Begin(kind, NewRecord(mapId, $"{row?.MapId}", NameIn(table, mapId)));
        LoadBuiltIn(Global.OfficialMapWithId(_map["no"].Text));
    }

    private static string NameIn(string table, int id) =>
        Texts.Translate(Define.GetRefererData(table, $"{id}")["name"].Text);

    /// <summary>The game's own maps have no record: their rules stand in the file.</summary>
    private void LoadBuiltIn(string path)
    {
        if (TryLoad(path) is { IsObject: true } data)
            ShowMap(_map.With("data", data));
    }

    private void Load()
    {
        // A new map has no file until its first save.
        if (!File.Exists(LocalFileOf(_map)))
            _isLoaded = true;
        else if (_isCastle)
            LoadBuiltIn(LocalFileOf(_map));
        else
            TryLoad(LocalFileOf(_map));
        if (_isLoaded && !_isCastle)
            RestoreUnsaved();
    }

    private void RestoreUnsaved()
    {
        _unsaved = new(Draft, LocalFileOf(_map), WriteUnsaved);
        if (!_unsaved.Restore(LoadUnsaved))
            return;
        LookAtLand(Draft);
        Later(() => EditTip("EDITOR_RESTORED"));
    }

    private void Begin(MapType kind, Json map)
    {
        _mapType = kind;
        _isLoaded = false;
        Draft.Clear();
        Draft.MarkSaved();
        LogTools.Data("Load", "Data", map.ToString());
        ShowMap(map);
        _savedMap = map.Copy();
        _savedFile = null;
        Page.Send(CreateSystemMessage.Kind, Kind);
    }

    private void ShowMap(Json map)
    {
        _map = map;
        Page.Send(CreateSystemMessage.MapInfo, map);
    }

    private void Download(string no, Action done, Action? failed = null) =>
        Profile.DownloadCustomMap(
            no,
            _map["id"].Int,
            error =>
            {
                if (IsGone)
                    return;
                if (error.Length == 0)
                {
                    done();
                    return;
                }
                ReportMapError(GameSingleManager.DownloadNotice);
                failed?.Invoke();
            }
        );

    /// <returns>the rules that the file holds; null when it cannot be read</returns>
    private Json? TryLoad(string path)
    {
        try
        {
            var file = MapArchive.Read(path);
            var data = MapFile.Load(Draft, file);
            _isLoaded = true;
            _savedFile = file;
            LookAtLand(Draft);
            return data;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the map {path} could not be loaded");
            Draft.Clear();
            ReportMapError(MapFailed);
            return null;
        }
    }

    /// <summary>Deferred, because the scene's dialogs may not be there yet. The batch mode goes on instead.</summary>
    private void ReportMapError(string text)
    {
        if (!auto)
            Page.Sync(() => Page.Send(SingleSystemMessage.MapError, text));
    }
}
