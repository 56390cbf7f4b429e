namespace Hexmarch.Tests;

using global::Game.Managers;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.page;
using project.game.view;
using static GameDriver;

public sealed class MatchChoiceTests
{
    private static MainView View => ViewRoot.Get<MainView>()!;

    [Fact]
    public void DuelAndBattleStartAMatchWithCardsWhoseReportLeadsHome()
    {
        using var game = MenuSteps.InMenu();
        game.ChooseMode("MAP_MATCH_1");
        game.Expect("MAP_MATCH_1");
        game.Expect("MENU_AGAINST_COMPUTER");

        game.Click("MENU_BATTLE");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(
            ("match", 1),
            (GameSingleManager.single.GetMapType(), GameSingleManager.single.GetSelectMatchMapId())
        );
        Assert.True(DialogView.GetActiveRoot()!.Find<CardHand>() is { IsDisplayed: true });
        game.GiveUp();
        game.Click("BATTLE_LEAVE");

        game.WaitForScene("Main");
        game.Find("MENU_BATTLE");
        game.Expect("MAP_MATCH_1");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WithoutAnAccountEveryModeIsOpenAndAnyMapDrawsOne(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("match-mode");
        Assert.False(game.Shows(Local("UNLOCK_NEED", 50)));
        game.Click("map-card-info");
        game.Expect("MAP_MATCH_3_DETAIL");
        game.LookAtMenu("mode-info");
        game.Click("BTN_CONFIRM");
        // It has a single map.
        game.Click("MAP_MATCH_4");
        game.ExpectGone("MAP_SELECT_TITLE");
        game.Expect("MAP_MATCH_4");
        game.Click("match-mode");
        game.Click("MAP_MATCH_3");
        game.LookAtMenu("mode-maps");
        game.Click("MAP_FILE_302");
        game.ExpectGone("MAP_SELECT_TITLE");
        game.Expect("MAP_MATCH_3");

        game.Click("match-mode");
        var chosen = DialogView.GetActiveRoot()!.Find(withClass: "map-card--chosen")!;
        Assert.Contains(chosen.FindAll<GameLabel>(), label => label.text == Local("MAP_MATCH_3"));
        game.LookAtMenu("mode-chosen");
        game.Click("MAP_RANDOM");
        game.Click("MENU_BATTLE");
        game.WaitForScene("Single");
        Assert.Contains(GameSingleManager.single.GetSelectMatchMapId(), MapSelect.Modes);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void APlayerAloneFindsTheLargeMapsAndPlaysOneAgainstTheComputer(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("match-mode");
        game.LookAtMenu("modes");
        game.Click("MAP_LARGE");
        game.LookAtMenu("large-maps");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        game.LookAtMenu("large-map-seats");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(8, PlayerService.single.GetPlayerList()!.Count(side => !global::Game.Global.IsOther(side.id)));
        game.JumpTo("Main");
        game.Click("back");
        Assert.Equal(Local("MAP_FILE_801"), game.Page.state["newRoomMap"]["name"].Text);
        game.Click("back");
        game.Expect("MAP_SELECT_TITLE");
        game.Press(Hexmarch.Engine.Key.Escape);
        game.Find("MENU_BATTLE");
    }

    /// <summary>The button of the first page lies where the next one has the button that starts the battle.</summary>
    [Fact]
    public void BackLeadsToTheChosenMapAndADoubleClickThereStartsNoBattle()
    {
        using var game = MenuSteps.InMenu();
        game.Click("match-mode");
        game.Click("MAP_LARGE");
        game.Click("MAP_FILE_102");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        var start = game.PlaceOf("GAME_START");
        game.Click("back");
        Assert.Equal(Local("MAP_FILE_102"), game.Page.state["newRoomMap"]["name"].Text);

        game.Click(start);
        game.Click(start);
        game.Settle();
        game.Expect("GAME_START");
        game.Click(start);
        game.WaitForScene("Single");
    }

    [Fact]
    public void ANewRoomHasTheOpponentsStrengthAndOnItsMapTheTeamsOfTheLastOne()
    {
        using var game = MenuSteps.InMenu();
        var team = Local("ROOM_TEAM_NUMBER", 3);
        game.Click("match-mode");
        game.Click("MAP_LARGE");
        game.Click("MAP_FILE_102");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        game.ExpectGone("困难");
        game.ExpectGone(team);
        game.Click("ROOM_AI_TITLE");
        game.Click("困难");
        game.Click("3");
        game.Click("BTN_DONE");
        game.Click("ROOM_TEAM");
        game.Click("3");
        game.Click("BTN_DONE");
        game.Click("back");

        game.Click("MAP_FILE_101");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        game.Expect("困难");
        game.ExpectGone(team);
        game.Click("back");

        game.Click("MAP_FILE_102");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        Assert.Equal(2, game.Texts.Count(text => text == team));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheReportAndTheReplayNameTheStrengthOfTheOpponents(string language)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("match-mode");
        game.Click("MAP_LARGE");
        game.Click("MAP_FILE_302");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        game.Click("ROOM_AI_TITLE");
        game.Click("噩梦");
        game.Click("BTN_DONE");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        game.Expect("噩梦");
        game.Expect("正常");
        game.Screenshot("room-result-computers");

        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        for (var page = 0; page < 3; page++)
            game.Press(Hexmarch.Engine.Key.Escape);
        game.Settle();
        game.Click("回放");
        game.LookAtMenu("replays-computers");
        var computers = Local("RECORD_COMPUTERS", $"{Local("正常")}{Localization.Instance.Comma}{Local("噩梦")}");
        game.Expect(Local("RECORD_AGAINST", computers));
        game.LookAtMenu("replays-computers");
    }

    [Theory]
    [InlineData(English, "MAP_MATCH_1", "MAP_FILE_101", 2)]
    [InlineData(Chinese, "MAP_MATCH_3", "MAP_FILE_301", 3)]
    public void AModesWindowLeadsToTheChoiceOfItsMapAndOfTheOpponents(
        string language,
        string mode,
        string map,
        int sides
    )
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("match-mode");
        game.Expect("MAP_MATCH_OFFLINE_DESC");
        game.LookAtMenu("modes-unpaid");
        game.Click(mode);
        game.LookAtMenu($"mode-window-{sides}");
        game.Click("MAP_LIST_CUSTOM");
        Assert.Equal(Local(map), game.Page.state["newRoomMap"]["name"].Text);
        // The list has the same order whichever way the player comes.
        Assert.Equal(Local("MAP_FILE_801"), game.Page.state["newRoomMaps"][0]["name"].Text);
        game.LookAtMenu($"mode-own-map-{sides}");
        game.Click("WORKSHOP_PLAY_COMPUTER");
        game.LookAtMenu($"mode-own-seats-{sides}");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        Assert.Equal(sides, PlayerService.single.GetPlayerList()!.Count(side => side.isPlayer));
    }

    [Fact]
    public void AnEditorPicksAFileOrMakesANewOneAndADoubleClickChoosesOnce()
    {
        using var game = MenuSteps.InMenu();
        var calls = new List<string>();

        Open();
        game.Click("map-card-edit", index: 0);
        game.LookAtMenu("mode-edit");
        game.Click("MAP_FILE_102");
        Open();
        game.Click("map-card-edit", index: 2);
        game.Click("MAP_EDIT_NEW");
        Open();
        game.Click("map-card-edit", index: 3);
        game.Click("My keep");
        Open();
        game.Click("MAP_CASTLE");
        Open();
        var anyMap = game.PlaceOf("MAP_RANDOM");
        game.Click(anyMap);
        game.Click(anyMap);

        Assert.Equal(["edit 1 102", "edit 3 ", "castle 7", "raid", "choose 0"], calls);

        void Open()
        {
            View.ShowMapSelect(
                [
                    .. MapSelect.BuildMatchSections(editable: true, getMapTrophy: null, 100),
                    MapSelect.BuildCastleSection(),
                ],
                onConfirm: id => calls.Add($"choose {id}"),
                onEdit: (id, file) => calls.Add($"edit {id} {file}"),
                totalTrophy: 100,
                onShowUnlock: null,
                castleMaps: [new(7, "My keep")],
                onCastleEdit: id => calls.Add($"castle {id}"),
                onCastlePlay: () => calls.Add("raid")
            );
            game.Settle();
        }
    }

    [Fact]
    public void ALockedModeCanBeReadAboutAndEdited()
    {
        using var game = MenuSteps.InMenu();
        var edited = 0;
        View.ShowMapSelect(
            [.. MapSelect.BuildMatchSections(editable: true, getMapTrophy: null, 0)],
            onConfirm: null,
            onEdit: (_, _) => edited++,
            totalTrophy: 0,
            onShowUnlock: null,
            castleMaps: null,
            onCastleEdit: null,
            onCastlePlay: null
        );
        game.Settle();
        game.LookAtMenu("mode-locked");
        Assert.Single(DialogView.GetActiveRoot()!.FindAll<Element>(), card => card.HasClass("map-card--locked"));

        game.DoubleClick("map-card-info", index: 2);
        game.Expect("MAP_MATCH_3_DETAIL");
        game.Click("BTN_CONFIRM");
        game.Click("map-card-edit", index: 2);
        game.Click("MAP_EDIT_NEW");

        Assert.Equal(1, edited);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheRoadOfTrophiesIsLitAsFarAsThePlayerHasCome(string language)
    {
        using var game = MenuSteps.InMenu(language);
        var nodes = UnlockTrack.BuildUnlockNodes();
        Assert.Equal([0, 50, 200, 400, 450, 500], nodes.Select(node => node.Trophy));

        View.ShowUnlock(currentTrophy: 200, nodes);

        game.LookAtMenu("unlocks");
        Assert.Equal(3, game.Texts.Count(Local("UNLOCK_DONE").Equals));
        game.Expect(Local("UNLOCK_NEED", 400));
        game.Click("开启视野");
        game.Expect("UNLOCK_FOG_DESC");
        game.LookAtMenu("unlock-description");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheWaitingPanelFollowsTheSearchAndReportsACancel(string language)
    {
        using var game = MenuSteps.InMenu(language);
        var cancels = 0;
        View.ShowMatchWait(() => cancels++);
        game.Expect("MATCH_SEARCHING");
        game.LookAtMenu("waiting");

        View.UpdateMatchStatus(status: 2, queueCount: 2, waitTime: 5);
        View.UpdateMatchStatus(status: 5, queueCount: 2, waitTime: 6);
        game.Expect("MATCH_READY");
        game.Click("取消排队");
        Assert.Equal(1, cancels);
        View.HideMatchWait();
        game.Find("MENU_BATTLE");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ABattleReportShowsTheWinnerFirst(string language)
    {
        using var game = MenuSteps.InMenu(language);

        View.ShowBattleReport(
            Json.Object().With("playerList", Json.List([Seat(1, "Ada", result: 2), Seat(2, "Bo", result: 1)]))
        );

        game.LookAtMenu("battle-report");
        Assert.True(game.PlaceOf("Bo").X < game.PlaceOf("Ada").X);
        game.Click("BTN_CONFIRM");
        game.ExpectGone("Ada");

        static Json Seat(int identity, string name, int result) =>
            Json.Object()
                .With("identity", identity)
                .With("isUser", true)
                .With("user", Json.Object().With("name", name).With("characterId", identity))
                .With("detail", Json.Object().With("result", result));
    }
}
