namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.view;
using BattleView = project.game.view.BattleView;

/// <summary>
/// What the match reports while it runs. The handlers are deferred to the page's next update: the match starts, and says so, before
/// the scene has connected the page.
/// </summary>
public sealed class BattleNews : BattlePart
{
    /// <summary>What the map allows, and who plays it.</summary>
    [StateKey]
    private const string STATUS_SHOW = "statusShow",
        VIEW_SHOW = "viewShow",
        INFINITE = "infinite",
        OPEN_USE = "openUse",
        OPEN_INSTALL = "openInstall",
        ROOM = "room",
        SHOW_CHAT = "showChat";

    /// <summary>The rules of a match.</summary>
    [StateKey]
    internal const string MAP_CONFIG = "mapConfig";

    /// <summary>The shop and the skills stand at the bottom, where a match may have a hand of cards.</summary>
    [StateKey]
    private const string SHOW_BOTTOM = "showBottom";

    /// <summary>For a beaten player: the place in the standings, and whether leaving ends the battle for the others.</summary>
    [StateKey]
    private const string OUT_PLACE = "outPlace",
        ENDS_FOR_OTHERS = "endsForOthers";

    private static readonly string[] MapSwitches =
    [
        STATUS_SHOW,
        VIEW_SHOW,
        INFINITE,
        OPEN_USE,
        OPEN_INSTALL,
        ROOM,
        MASTER,
    ];

    private const string PartnerWatch = "partners";
    private const float PartnerWatchSeconds = 0.5f;

    /// <summary>The local player's elimination has been handled.</summary>
    public bool IsBeaten { get; private set; }

    /// <summary>Every person is out of the room's battle.</summary>
    public bool OnlyComputersFight { get; private set; }

    public BattleNews(SinglePage battle)
        : base(battle)
    {
        State[MAIN] = true;
        Page.Receive(SingleSystemMessage.MapError, (string text) => OnMapError(text));
        Page.Receive(SingleSystemMessage.InitMap, Later<Json>(ApplyMapSwitches));
        Defer(SingleSystemMessage.Start, OnMapStart);
        Defer(SingleSystemMessage.MasterSwitch, () => Set(MASTER, true));
        Defer(SingleSystemMessage.ShowMain, () => Set(MAIN, true));
        Defer(SingleSystemMessage.HideMain, () => Set(MAIN, false));
        Defer(SingleSystemMessage.Die, OnDie);
        Defer(SingleSystemMessage.AllDie, OnAllDie);
        Page.Receive(SingleSystemMessage.EventNotify, Later<string>(Notify.Show));
        Page.Receive(SingleSystemMessage.ProductionStage, Later<int>(BattleView.OnProductionAccel));
        Defer(SingleSystemMessage.DoubleGold, BattleView.OnDoubleGold);
        Page.Receive(SingleSystemMessage.TagAchievement, Later<object?>(tag => ShowTag((object[])tag!)));
        Page.Receive(SingleSystemMessage.SyncError, Later<string>(OnSyncError));
    }

    private void OnMapError(string text)
    {
        // The seat is given up at once: the other players would wait for it while the message stands.
        if (PlayerRoom.IsConnect() && !PlayerRoom.IsSingle())
            Get<BattleRoom>().LeaveRoom();
        ConfirmDialog.Force("提示", text, BackToMenu);
    }

    private void BackToMenu()
    {
        Common.ReadyJump();
        Page.Trigger(SystemEvent.BackScene);
    }

    private void ApplyMapSwitches(Json info)
    {
        foreach (var key in MapSwitches)
            State[key] = info[key].Flag;
        // For maps of the tables the core names this switch "openUser".
        if (!info[OPEN_USE].Exists)
            State[OPEN_USE] = info["openUser"].Flag;
        State[SHOW_CHAT] = State[ROOM].Flag && IsOnline;
        if (IsMatch && IsOnline)
        {
            MatchTicket.Keep();
            PlayerRoom.InitMatchDetail(PlayerService.single.GetFormattedPlayerList());
        }
        State[MAP_CONFIG] = info[MAP_CONFIG];
        Set(SHOW_BOTTOM, !info[MAP_CONFIG]["itemCardMode"].Flag);
    }

    private void OnMapStart()
    {
        Get<FrameWatch>().Stop();
        Common.Ready(SinglePage.CoverSeconds);
        Set(MAIN, true);
        Get<BattleWarnings>().CheckCountdownUrgent();
    }

    private void OnDie()
    {
        // The host's result may overtake the frame in which the player falls, and has the true trophies.
        if (IsBeaten || IsSettled)
            return;
        IsBeaten = true;
        Get<BattleControls>().Withdraw();
        var report = PlayerService.single.BuildMatchReport();
        // A partner may still win it for both.
        if (!IsMatch || Tables.MapConfig is { TeamMode: true })
        {
            State[OUT_PLACE] = PlaceOfLoser(report);
            State[ENDS_FOR_OTHERS] = Get<BattleExits>().EndsForOthers;
            Set(DIE, true);
            if (IsMatch || IsRoomBattle)
                BattleView.ShowSides();
            Page.Every(PartnerWatch, PartnerWatchSeconds, FollowPartners);
            FollowPartners();
        }
        else if (report is not null)
        {
            Get<BattleReport>().Show(report);
        }
    }

    /// <summary>Whoever is out sees what his partners see, and the whole map once nobody of them fights.</summary>
    private void FollowPartners()
    {
        // The side that holds a team's buildings fights on without any player.
        var players = PlayerService.single.GetPlayerList()?.FindAll(side => side.isPlayer);
        if (players is null || players.Exists(player => player.live && Game.Global.IsPartner(player.account)))
            return;
        Page.CancelRound(PartnerWatch);
        if (State[OUT_PLACE].Text == "")
            Set(OUT_PLACE, "失败");
        Page.Trigger(CoreSystemEvent.ShowWholeMap);
    }

    private void OnAllDie()
    {
        OnlyComputersFight = true;
        Set(ENDS_FOR_OTHERS, false);
    }

    /// <summary>Without teams it is certain: whoever still fights has a better one. Else it is empty.</summary>
    private static string PlaceOfLoser(Json? report)
    {
        var sides = report?["playerList"].ToList() ?? [];
        var own = sides.Find(side => side["isUser"].Flag && side["user"]["id"].Text == PlayerService.single.UserId);
        if (own is null || sides.Count <= 2 || BattleOverlay.HasTeams(sides))
            return "";
        return Texts.Translate("BATTLE_PLACE", own["detail"]["rank"].Int);
    }

    private void OnSyncError(string reason)
    {
        Set(END, true);
        Get<FrameWatch>().Stop();
        var (title, text) = reason switch
        {
            "client_hash_error" or "master_hash_error" or "all_hash_error" => ("游戏异常", "游戏检测到异常,请检查环境"),
            // It may be the player's own line or the server, which has lost the battle then.
            "reconnect_fail" or "time_out" => ("网络中断", "ONLINE_NO_ANSWER"),
            "room_not_found" => ("BATTLE_OVER", "ONLINE_ROOM_GONE"),
            // A player who has returned too late.
            "running" or "seat_gone" => ("BATTLE_OVER", "网络连接已经中断"),
            "start_lost" => ("网络中断", "ONLINE_START_LOST"),
            "elsewhere" => ("其他地方登陆标题", "ONLINE_ELSEWHERE_BATTLE"),
            // A ranked match has no player as its host.
            "disband" when !IsMatch => ("BATTLE_OVER", "ONLINE_NO_HOST"),
            // It may also be the player's own line.
            "master_loss" => ("BATTLE_OVER", "ONLINE_HOST_LOST"),
            "stopped_waiting" => ("网络中断", PlayerRoom.IsLocal() ? "ONLINE_HOST_SILENT" : "ONLINE_PLACE_IS_KEPT"),
            "no_opponent" => ("BATTLE_OVER", "ONLINE_NO_OPPONENT"),
            "put_out" => ("BATTLE_OVER", "ONLINE_PUT_OUT"),
            "no_network" => ("BATTLE_OVER", "ONLINE_YOU_LOST_LINE"),
            _ => ("BATTLE_OVER", "ONLINE_BROKEN_OFF"),
        };
        // The room says the same, but the dialog may offer the way back.
        Toast.Dismiss("链接断开");
        Toast.Dismiss("房间解散");
        ConfirmDialog.Force(title, text, Get<BattleExits>().Out);
        if (reason is "all_hash_error" or "no_opponent" or "" && IsInRoom)
        {
            Get<BattleRoom>().StayInRoom();
            return;
        }
        // The others are still in the room, and the menu goes back there.
        PlayerRoom.FightsAgain = reason == "start_lost";
        Get<BattleRoom>().LeaveRoom(mayReturn: reason == "stopped_waiting");
    }

    private static void ShowTag(object[] values)
    {
        // Wraiths and rebels earn no honours.
        if (values is [string tag, string playerName, int identity] && !Game.Global.IsOther(identity))
            TagBanner.Show(tag, playerName, SideLook.OfSide(identity));
    }
}
