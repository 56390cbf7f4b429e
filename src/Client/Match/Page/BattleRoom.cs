namespace project.game.page;

using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using project.core.view;
using project.game.component;
using project.game.request;

/// <summary>The room behind an online match: its chat, who is away, reconnecting, and leaving it.</summary>
public sealed class BattleRoom : BattlePart
{
    [EventKey]
    private const string CHAT_HANDLE = "chatHandle";

    [StateKey]
    private const string ROOM_INFO = "roomInfo",
        AWAY_LIST = "awayList",
        AWAY_TEXT = "awayText";

    /// <summary>Seconds. Whoever drops the connection again and again must not keep his name on everybody's screen.</summary>
    private const double ShortestAbsence = 3,
        BetweenReturns = 30;

    private const float BetweenRoomChecks = 2;

    /// <summary>The players whose line is broken, their sides, and since when.</summary>
    private readonly Dictionary<string, (int Side, string Name, double Since)> _away = [];

    /// <summary>Those of whom the player has read it. While the own line is broken, nobody else is named.</summary>
    private readonly HashSet<string> _knownAway = [];

    /// <summary>When the last return of each player was told.</summary>
    private readonly Dictionary<string, double> _returns = [];

    /// <summary>The other sides that have left or given up, and the text that says so. Two players may have one name.</summary>
    private readonly Dictionary<int, string> _departures = [];
    private int _awaySecond;

    /// <summary>When the own line was last seen broken. Until then nobody could be heard, whether away or not.</summary>
    private double _lastCutOff;
    private bool _hasLeftRoom,
        _isReconnecting;

    /// <summary>This device cannot reach the others. If it makes the frames, the match stands still for everybody.</summary>
    public static bool IsCutOff => ConnectManager.RoomService.IsCutOff;

    public BattleRoom(SinglePage battle)
        : base(battle)
    {
        Handle.OnSurrender = OnSurrender;
        Page.OnEvent(
            CHAT_HANDLE,
            UIEvent.Send,
            () => Page.Sync(() => ChatView.Show(phrase => PlayerRoom.Chat(phrase)))
        );
        Page.OnEvent(CHAT_HANDLE, UIEvent.Send, (string phrase) => PlayerRoom.Chat(phrase));
        Page.Receive(
            PlayerRoomComponent.Message.Chat,
            (Json line) => ChatMessage.Show(line["name"].Text, line["message"].Text, line["identity"].Int)
        );
        Page.Receive(
            PlayerRoomComponent.Message.PlayerLeft,
            (Json news) => OnPlayerLeft(news["identity"].Int, news["name"].Text)
        );
        Page.Receive(PlayerRoomComponent.Message.PlayerLine, (Json news) => OnPlayerLine(news));
        Page.Receive(SingleSystemMessage.InitRoom, Later<Json>(InitRoom));
        Page.Receive(SingleSystemMessage.ReplayStart, Later<int>(BeginCatchUp));
        Page.Receive(SingleSystemMessage.ReplayProgress, Later<object?>(progress => ShowCatchUp((object[])progress!)));
        Defer(SingleSystemMessage.ReplayEnd, EndCatchUp);
        Defer(NetworkComponent.Message.Reconnecting, OnReconnecting);
        Defer(NetworkComponent.Message.ReconnectSuccess, OnReconnected);
        Defer(NetworkComponent.Message.ReconnectFail, OnReconnectFailed);
        Defer(NetworkComponent.Message.Replaced, () => Page.Trigger(SingleSystemEvent.Error, "elsewhere"));
    }

    protected internal override void OnMatchReady()
    {
        if (Tables.MapType == MapType.Room && Profile.GetRoomInfo()["playerData"].Count > 1)
            After(BetweenRoomChecks, () => LeaveWithoutRoom(wasWithoutRoom: false));
    }

    private void InitRoom(Json room)
    {
        Page.Log("Data", "InitRoom", room["id"].Text);
        Set(ROOM_INFO, room);
        SaveRoomRecord("stage", "open", room["roomData"]);
        SaveRoomRecord("battle", "start", room["roomData"]);
    }

    /// <summary>The master tells the workshop how a room on a map of this class is doing.</summary>
    public void SaveRoomRecord(string classes, string status, Json meta)
    {
        var reports = Auth.IsLogin() && !Common.IsTest() && IsMaster;
        if (reports && !IsMatch && !PlayerRoomInfo.IsShipped(MapInfo) && MapInfo["classes"].Text == classes)
        {
            MapRequest.SaveCustomRecord(MapInfo["map_no"].Text, State[ROOM_INFO]["id"].Text, status, meta, Ignore);
        }
    }

    /// <summary>The battle has ended, and the room waits for the next one.</summary>
    public void EndBattle()
    {
        var room = State[ROOM_INFO].Copy();
        room.Remove("roomPassword");
        SaveRoomRecord("stage", "close", room);
        PlayerRoom.End();
    }

    /// <summary>The leaver's side gives up, and the others should know why.</summary>
    private void OnPlayerLeft(int side, string name)
    {
        if (_departures.Remove(side, out var before))
            Toast.Dismiss(Texts.Translate(before, name));
        Depart(side, name, "ONLINE_PLAYER_LEFT");
    }

    /// <summary>In a room whoever has left gives up too, which is no news.</summary>
    private void OnSurrender(int side, string name, bool hasLeft)
    {
        if (!_departures.ContainsKey(side))
            Depart(side, name, hasLeft ? "ONLINE_PLAYER_LEFT" : "ONLINE_GAVE_UP");
    }

    public HashSet<int> Leavers() =>
        [.. _departures.Where(gone => gone.Value == "ONLINE_PLAYER_LEFT").Select(gone => gone.Key)];

    private void Depart(int side, string name, string textKey)
    {
        _departures[side] = textKey;
        foreach (var (id, away) in _away)
        {
            if (away.Side == side)
                _away.Remove(id);
        }
        ShowAway();
        if (!HasEnded)
            Toast.Info(Texts.Translate(textKey, name));
    }

    private void OnPlayerLine(Json news)
    {
        var (id, side) = (news["id"].Text, news["identity"].Int);
        if (news["works"].Flag && _away.Remove(id, out var away))
            OnReturn(id, away.Name);
        else if (!news["works"].Flag && !_departures.ContainsKey(side))
            _away[id] = (side, news["name"].Text, Stage.Clock.RealTime);
        ShowAway();
        Page.CancelRound(AWAY_LIST);
        if (_away.Count > 0)
            Page.Round(AWAY_LIST, () => EachSecond(ref _awaySecond, ShowAway));
    }

    private void OnReturn(string id, string name)
    {
        var now = Stage.Clock.RealTime;
        var wasToldLately = _returns.TryGetValue(id, out var last) && now - last < BetweenReturns;
        if (!_knownAway.Remove(id) || wasToldLately || HasEnded)
            return;
        _returns[id] = now;
        Toast.Info(Texts.Translate("ONLINE_PLAYER_BACK", name));
    }

    private void ShowAway()
    {
        if (IsCutOff)
            _lastCutOff = Stage.Clock.RealTime;
        var lines = Json.List();
        foreach (var (id, away) in _away)
        {
            var since = Math.Max(away.Since, _lastCutOff);
            // A player of a ranked match who does not come back leaves without a notice.
            var isNews = Stage.Clock.RealTime - since is >= ShortestAbsence and < FrameWatch.FRAME_STALL_EXIT_THRESHOLD;
            if (!isNews || HasEnded)
                continue;
            _knownAway.Add(id);
            lines.Add(Json.Object().With(AWAY_TEXT, Waited("ONLINE_PLAYER_AWAY", since, away.Name)));
        }
        Set(AWAY_LIST, lines);
    }

    /// <summary>
    /// The host has sent the player away, or closed the room. A battle that can still be settled is over by the second look.
    /// </summary>
    private void LeaveWithoutRoom(bool wasWithoutRoom)
    {
        if (_hasLeftRoom || IsSettled)
            return;
        var isWithoutRoom = !PlayerRoom.InRoom();
        if (isWithoutRoom && wasWithoutRoom)
            Get<FrameWatch>().GiveUp("put_out");
        else
            After(BetweenRoomChecks, () => LeaveWithoutRoom(isWithoutRoom));
    }

    private void OnReconnecting()
    {
        Get<FrameWatch>().ShowAgain();
        // The place is kept for a minute, however often the line is tried.
        if (_isReconnecting)
            return;
        LogTools.Action("[FrameMonitor] Reconnecting: reset stall timer (keep round alive)");
        _isReconnecting = true;
        Get<FrameWatch>().NoteFrame();
    }

    private void OnReconnected()
    {
        LogTools.Action("ReconnectSuccess");
        _isReconnecting = false;
        PlayerRoom.RepeatChat();
        if (State[START_GAME].Flag)
            Get<FrameWatch>().Start();
    }

    private void OnReconnectFailed()
    {
        LogTools.Action("ReconnectFail");
        PlayerRoom.Disabled();
        // A battle that is over, or played alone, loses nothing but its room.
        if (HasEnded || !IsOnline)
            LeaveRoom();
        else
            Page.Trigger(SingleSystemEvent.Error, "reconnect_fail");
    }

    private void BeginCatchUp(int frames)
    {
        ReplayLoadingOverlay.Show(frames, Get<BattleExits>().AskToLeave);
        Handle.BeginCatchUp();
    }

    private static void ShowCatchUp(object[] progress) =>
        ReplayLoadingOverlay.SetProgress((float)progress[0], (int)progress[1], (int)progress[2]);

    private void EndCatchUp()
    {
        ReplayLoadingOverlay.Hide();
        Handle.EndCatchUp();
    }

    /// <summary>The battle is over for everybody, and the room is not.</summary>
    public void StayInRoom()
    {
        PlayerRoom.End();
        MatchTicket.Discard();
        HideCovers();
    }

    /// <summary>Gives up the connection, and the seat unless the menu shall look for the way back.</summary>
    public void LeaveRoom(bool mayReturn = false)
    {
        _hasLeftRoom = true;
        if (mayReturn)
            ConnectManager.AbandonMatch();
        else
            MatchTicket.Discard();
        if (PlayerRoom.IsConnect())
            PlayerRoom.Leave();
        PlayerRoom.Close();
        HideCovers();
    }

    private static void HideCovers()
    {
        LoadingOverlay.Hide();
        ReplayLoadingOverlay.Hide();
    }
}
