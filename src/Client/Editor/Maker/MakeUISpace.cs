namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;
using project.game.page;
using Message = MakeSystemMessage;
using Request = MakeSystemEvent;

/// <summary>
/// The map maker: a reduced editor for the game's numbered maps. It edits the board and what stands on it. The sides,
/// rules, walls and events of a map pass through it unchanged.
/// </summary>
public class MakeUISpace : DraftUISpace
{
    /// <summary>The number of the open map.</summary>
    public int mapId;

    /// <summary>Where the maps lie; empty for the game's own.</summary>
    public string mapFolder = "";

    /// <summary>The rules and sides that the open map came with; null when it has none.</summary>
    private Json? _data;

    protected override int BlocksPerDecoration => 2;

    public override void InitAfter()
    {
        OpenBoard();
        Draft.StatusChanged += () => Page.Send(Message.Unsaved, Draft.HasChanges);
        Load(TestedMap() ?? mapId);
        OnPage();
        Connect();
    }

    /// <summary>A number without a file gives an empty board.</summary>
    public void Load(int id)
    {
        mapId = id;
        Page.Send(Message.MapNumber, id);
        ClearMap();
        if (!File.Exists(FileOf(id)))
            return;
        try
        {
            var data = MapFile.Load(Draft, MapArchive.Read(FileOf(id)));
            _data = data.Exists ? data : null;
            LookAtLand(Draft);
            Page.Send(Message.InfoMessage, "已加载");
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"the map {id} cannot be read");
            ClearMap();
            Page.Send(Message.ErrorMessage, "地图载入失败");
        }
    }

    /// <returns>False when the file cannot be written, which the page is told.</returns>
    public bool Save(int id)
    {
        try
        {
            ContentMaps.Save(MapFile.Write(Draft, _data), FileOf(id));
            Draft.MarkSaved();
            Page.Send(Message.InfoMessage, "已保存");
            return true;
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"the map {id} cannot be written");
            Page.Send(Message.ErrorMessage, "保存失败");
            return false;
        }
    }

    protected override void OnPage()
    {
        base.OnPage();
        Page.On(Request.HandleEvent, (string tool) => _handle = Parse(tool, otherwise: _handle));
        Page.On(Request.TypeEvent, (string layer) => _type = Parse(layer, otherwise: _type));
        Page.On(Request.ElementEvent, (int id) => ChooseElement(id));
        Page.On(Request.Save, () => Save(mapId));
        Page.On(Request.Test, Test);
        Page.On(Request.Next, () => Load(mapId + 1));
        Page.On(Request.Prev, () => Load(mapId - 1));
    }

    /// <summary>It has no sides and no settings.</summary>
    protected override void AddRecord(Vector2Int cell, DefineElement element) =>
        Draft.Elements.AddElement(cell, Json.Object().With("id", element.Id).With("detail", Json.Object()));

    /// <summary>A map is played by the rules of the table that names its number.</summary>
    private void Test()
    {
        // A save marks the file as drawn by hand, so a map that was only looked at is not saved.
        var needsSave = Draft.HasChanges || !File.Exists(FileOf(mapId));
        if (!SelectForBattle())
            EditTip("MAKER_IN_NO_TABLE", warn: true);
        else if (!needsSave || Save(mapId))
            Page.Send(Message.Test);
    }

    /// <summary>The number of the map whose test has led back here.</summary>
    private static int? TestedMap()
    {
        if (History.Prev() != Menu.BattleScene)
            return null;
        var tables = GameCoreManager.single;
        var profile = GameSingleManager.single;
        return profile.GetMapType() == MapTypes.Challenge
            ? tables.GetChallengeMap(profile.GetSelectChallengeMapId())?.MapId
            : tables.GetEndlessMap(profile.GetSelectEndlessMapId())?.MapId;
    }

    private bool SelectForBattle()
    {
        var tables = GameCoreManager.single;
        var campaign = tables.GetChallengeMapList().FirstOrDefault(row => row.MapId == mapId);
        var endless = tables.GetEndlessMapList().FirstOrDefault(row => row.MapId == mapId);
        if (campaign is not null)
            GameSingleManager.single.SelectChallengeMap(campaign.Id);
        else if (endless is not null)
            GameSingleManager.single.SelectEndlessMap(endless.Id);
        return campaign is not null || endless is not null;
    }

    /// <summary>Nothing of one map may be saved under the number of the next.</summary>
    private void ClearMap()
    {
        _data = null;
        Draft.Clear();
        Draft.MarkSaved();
    }

    private string FileOf(int id)
    {
        var official = Global.OfficialMapWithId($"{id}");
        return mapFolder.Length == 0 ? official : Path.Combine(mapFolder, Path.GetFileName(official));
    }
}
