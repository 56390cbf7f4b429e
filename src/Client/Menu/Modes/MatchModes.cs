namespace project.game.page;

using Game.Defines;
using Kiv;
using project.game.request;
using project.game.view;

/// <summary>The choice of a match mode, and the Battle button.</summary>
public sealed class MatchModes : MenuPart
{
    [StateKey]
    private const string MATCH_MAP_ID = "matchMapId",
        MATCH_MAP_NAME = "matchMapName",
        MATCH_MAP_ICON = "matchMapIcon",
        MATCH_MAP_FILE = "matchMapFile";

    [EventKey]
    private const string SELECT_BATTLE_MAP = "selectBattleMap",
        START_BATTLE = "startBattle";

    // In the player's store.
    private const string MatchIdKey = "match-mapId";
    private const string MatchNameKey = "match-mapName";
    private const string MatchIconKey = "match-mapIcon";

    public MatchModes(Menu menu)
        : base(menu)
    {
        Page.OnClick(SELECT_BATTLE_MAP, OpenMapSelect);
        Page.OnClick(START_BATTLE, StartBattle);
        Page.On(NewRoomPage.Event.ChooseMode, OpenMapSelect);
    }

    private int ChosenId => State[MATCH_MAP_ID].Int;

    public void LoadChoice()
    {
        var id = CacheTools.GetVal(MatchIdKey, 0, player: true);
        State[MATCH_MAP_ID] = id;
        State[MATCH_MAP_NAME] = CacheTools.GetVal(MatchNameKey, MapSelect.RandomNameKey, player: true);
        State[MATCH_MAP_ICON] = CacheTools.GetVal(MatchIconKey, MapSelect.RandomIcon, player: true);
        State[MATCH_MAP_FILE] = MapSelect.CoverFile(id);
        LogTools.Process("[MainPage.RefreshAllData] match-mapId={0}", [id]);
    }

    public void OpenMapSelect()
    {
        var editable = Common.IsEditor();
        var castle = Menu.Get<CastleEntry>();
        int? trophies = IsOffline ? null : Rank.GetTotalTrophy();
        var sections = MapSelect.BuildMatchSections(
            editable,
            IsOffline ? null : Rank.GetMapTrophy,
            trophies,
            chosen: ChosenId,
            openMaps: Menu.Get<NewRoomPage>().Open
        );
        sections[0].Maps.Add(MapSelect.LargeCard(Menu.Open<NewRoomPage>));
        sections.Add(MapSelect.BuildCastleSection());
        View?.ShowMapSelect(
            sections,
            onConfirm: id => ChooseMode(id, sections),
            onEdit: editable ? EditMatchMap : null,
            trophies,
            onShowUnlock: Menu.Get<UnlockTrack>().Open,
            editable ? CastleEntry.Maps() : null,
            onCastleEdit: editable ? castle.Edit : null,
            onCastlePlay: castle.Play
        );
    }

    private void StartBattle()
    {
        if (IsOffline)
            StartComputerMatch();
        else
            Menu.Get<RankedQueue>().CheckAndJoin(ChosenId);
    }

    private void ChooseMode(int id, List<MapSelect.SectionData> sections)
    {
        var card = sections.SelectMany(section => section.Maps).LastOrDefault(card => card.Id == id);
        using (CacheTools.BatchPlayer())
        {
            CacheTools.SetVal(MatchIdKey, id, player: true);
            CacheTools.SetVal(MatchNameKey, card?.NameKey ?? MapSelect.RandomNameKey, player: true);
            CacheTools.SetVal(MatchIconKey, card?.Icon ?? MapSelect.RandomIcon, player: true);
        }
        LogTools.Process(
            "[MapSelect.onConfirm] save match-mapId: {0}, afterSave HasKey={1}, readBack={2}",
            [id, PlayerCache.HasKey(MatchIdKey), CacheTools.GetVal(MatchIdKey, -1, player: true)]
        );
        LoadChoice();
        Page.RefreshUI();
    }

    private void EditMatchMap(int id, string zipId) =>
        GameRequest.SelectMatchMap(id, zipId, _ => Menu.JumpTo(Menu.EditorScene));

    /// <summary>Plays the chosen mode against the computer. "Any map" draws a mode.</summary>
    private void StartComputerMatch()
    {
        var id = ChosenId;
        if (GameCoreManager.single.GetMatchMap(id) is null)
            id = MapSelect.Modes[Random.Shared.Next(MapSelect.Modes.Count)];
        GameRequest.SelectMatchMap(id, _ => Menu.JumpTo(Menu.BattleScene));
    }
}
