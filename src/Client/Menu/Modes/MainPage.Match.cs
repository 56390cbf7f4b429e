namespace project.game.page;

using Game.Defines;
using Kiv;
using project.game.request;
using project.game.view;

// The choice of a match mode, and the Battle button.
public sealed partial class MainPage
{
    // In the player's store.
    private const string MatchIdKey = "match-mapId";
    private const string MatchNameKey = "match-mapName";
    private const string MatchIconKey = "match-mapIcon";

    private void InitMatchEvents()
    {
        Page.OnClick(SELECT_BATTLE_MAP, OpenMapSelect);
        Page.OnClick(START_BATTLE, StartBattle);
        Page.OnClick(SHOW_UNLOCK, ShowUnlockTrack);
        InitRankedEvents();
    }

    private void StartBattle()
    {
        if (IsOffline)
        {
            StartComputerMatch();
        }
        else
        {
            StartRankedMatch();
        }
    }

    private void LoadMatchChoice()
    {
        var id = CacheTools.GetVal(MatchIdKey, 0, player: true);
        state[MATCH_MAP_ID] = id;
        state[MATCH_MAP_NAME] = CacheTools.GetVal(MatchNameKey, MapSelect.RandomNameKey, player: true);
        state[MATCH_MAP_ICON] = CacheTools.GetVal(MatchIconKey, MapSelect.RandomIcon, player: true);
        state[MATCH_MAP_FILE] = MapSelect.CoverFile(id);
        LogTools.Process("[MainPage.RefreshAllData] match-mapId={0}", [id]);
    }

    private void OpenMapSelect()
    {
        var editable = Common.IsEditor();
        int? trophies = IsOffline ? null : TotalTrophies;
        var sections = MapSelect.BuildMatchSections(
            editable,
            IsOffline ? null : Rank.GetMapTrophy,
            trophies,
            chosen: state[MATCH_MAP_ID].Int
        );
        sections.Add(MapSelect.BuildCastleSection());
        var castleMaps = new List<MapSelect.CastleMapItem>();
        GameRequest.GetCastleMaps(maps =>
            castleMaps.AddRange(maps.Select(map => new MapSelect.CastleMapItem(map["id"].Int, map["name"].Text)))
        );
        View?.ShowMapSelect(
            sections,
            onConfirm: id => ChooseMatchMode(id, sections),
            onEdit: editable ? EditMatchMap : null,
            trophies,
            onShowUnlock: ShowUnlockTrack,
            castleMaps,
            onCastleEdit: editable ? EditCastle : null,
            onCastlePlay: () => JumpTo(CastleScene)
        );
    }

    private void ChooseMatchMode(int id, List<MapSelect.SectionData> sections)
    {
        var card = sections.SelectMany(section => section.Maps).LastOrDefault(card => card.Id == id);
        using (CacheTools.BatchPlayer())
        {
            CacheTools.SetVal(MatchIdKey, id, player: true);
            CacheTools.SetVal(MatchNameKey, card?.NameKey ?? MapSelect.RandomNameKey, player: true);
            CacheTools.SetVal(MatchIconKey, card?.Icon ?? MapSelect.RandomIcon, player: true);
        }
        LogTools.Process("[MapSelect.onConfirm] save match-mapId: {0}", [id]);
        LoadMatchChoice();
        Page.RefreshUI();
    }

    private void EditMatchMap(int id, string zipId) => GameRequest.SelectMatchMap(id, zipId, _ => JumpTo(EditorScene));

    /// <summary>Plays the chosen mode against the computer. "Any map" draws a mode.</summary>
    private void StartComputerMatch()
    {
        var id = state[MATCH_MAP_ID].Int;
        if (GameCoreManager.single.GetMatchMap(id) is null)
            id = MapSelect.Modes[Random.Shared.Next(MapSelect.Modes.Count)];
        GameRequest.SelectMatchMap(id, _ => JumpTo(BattleScene));
    }
}
