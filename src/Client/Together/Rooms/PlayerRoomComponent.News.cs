namespace project.game.component;

using Hexmarch;
using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using project.core.view;
using project.game.define;
using Member = PlayerRoomPlayerInfo;
using Room = PlayerRoomInfo;

// What the room service reports. The master applies member changes to the room record and broadcasts it.
public sealed partial class PlayerRoomComponent
{
    /// <summary>The members without the master, who is first. A change of master has its own message.</summary>
    private IEnumerable<Json> Guests => Members.Skip(1);

    public override void OnInit()
    {
        Page.Receive(NetworkComponent.Message.ConnectSuccess, () => OnCentreAnswer(isConnected: true));
        Page.Receive(NetworkComponent.Message.ConnectFail, () => OnCentreAnswer(isConnected: false));
        Page.Receive(SystemMessage.RoomConnectSuccess, OnAdmitted);
        Page.Receive(SystemMessage.RoomConnectFail, (string reason) => OnRefused(reason));
        ReceiveInRoom(SystemMessage.RoomJoinPlayer, "RoomJoinPlayer", AddMember);
        ReceiveInRoom(SystemMessage.RoomLeavePlayer, "RoomLeavePlayer", RemoveMember);
        ReceiveInRoom(SystemMessage.RoomReadyPlayer, "RoomReadyPlayer", player => SetMemberReady(player, true));
        ReceiveInRoom(SystemMessage.RoomCancelPlayer, "RoomCancelPlayer", player => SetMemberReady(player, false));
        ReceiveInRoom(SystemMessage.RoomKickPlayer, "RoomKickPlayer", RemoveMember);
        ReceiveInRoom(SystemMessage.RoomChangeInfoPlayer, "RoomChangeInfoPlayer", ReplaceMember);
        ReceiveInRoom(SystemMessage.RoomChangeInfo, "RoomChangeInfo", TakeRoom);
        ReceiveInRoom(SystemMessage.RoomPlayerList, "RoomPlayerList", TakeMembers);
        Page.Receive(SystemMessage.RoomChat, (Json line) => OnChat(line));
        Receive(OnlineMessage.RoomLine, "RoomLine", OnLine);
        ReceiveInRoom(SystemMessage.RoomStart, "RoomStart", OnStart);
        Receive(SystemMessage.RoomCreate, "RoomCreate", TakeRoom);
        Receive(SystemMessage.RoomJoin, "RoomJoin", TakeRoom);
        ReceiveInRoom(SystemMessage.RoomBecomeMaster, "RoomBecomeMaster", news => BecomeMaster(news["isRunning"].Flag));
        Receive(SystemMessage.RoomList, "RoomList", ShowList);
    }

    /// <summary>For the log: a record, or a list of them, without room passwords.</summary>
    private static Json WithoutPasswords(Json news)
    {
        var copy = news.Copy();
        foreach (var room in copy.IsList ? copy : Json.List([copy]))
        {
            if (room.Has(Room.RoomPassword))
                room[Room.RoomPassword] = Masked(Room.PasswordOf(room));
        }
        return copy;
    }

    private void Receive(SystemValue message, string name, Action<Json> handler) =>
        Page.Receive(
            message,
            (Json news) =>
            {
                if (LogTools.debug && LogTools.settings.action)
                    LogTools.Action("PlayerRoom {0}: {1}", [name, WithoutPasswords(news)]);
                handler(news);
            }
        );

    /// <summary>
    /// Ignores messages that were queued when the player left, and those of a ranked match, which has no member list.
    /// </summary>
    private void ReceiveInRoom(SystemValue message, string name, Action<Json> handler) =>
        Receive(
            message,
            name,
            news =>
            {
                if (Members.IsList)
                    handler(news);
            }
        );

    private void OnCentreAnswer(bool isConnected)
    {
        State[IS_CONNECT] = isConnected;
        if (!isConnected)
            _pendingAction = PendingAction.None;
        Page.Send(isConnected ? Message.Success : Message.Fail);
        Page.RefreshUI();
    }

    private void OnAdmitted()
    {
        LogTools.Action("[Room] RoomConnectSuccess, pendingAction={0}", [_pendingAction]);
        var hasCreated = _pendingAction == PendingAction.Create;
        _pendingAction = PendingAction.None;
        Page.Send(Message.Success);
        Page.Trigger(hasCreated ? Event.Create : Event.Join);
    }

    private void OnRefused(string reason)
    {
        LogTools.Action("[Room] RoomConnectFail: {0}, pendingAction={1}", [reason, _pendingAction]);
        var isJoining = _pendingAction == PendingAction.Join;
        _pendingAction = PendingAction.None;
        switch (reason)
        {
            case "running":
                Toast.Info("该房间正在游戏中");
                break;
            // The battle says so in a dialog, unless it is over.
            case "seat_gone" or "start_lost":
            case "room_not_found" when !isJoining:
                break;
            case "version_mismatch":
                Toast.Info("版本不一致");
                break;
            case "room is full" or "max":
                Toast.Info("房间已满");
                break;
            case RoomLock.WrongPassword:
                Toast.Error("密码错误");
                Page.Send(Message.WrongPassword, _asked);
                break;
            case RoomLock.TooManyTries:
                Toast.Info("ROOM_TOO_MANY_PASSWORDS");
                break;
            case RoomLimits.TooManyJoins:
                Toast.Info("ROOM_TOO_MANY_JOINS");
                break;
            case "sent_away":
                Toast.Info("ROOM_SENT_AWAY");
                break;
            case "timeout" or "connect_failed" or "no_master" or "invalid_socket" when IsLocal():
                Toast.Info("ROOM_NO_ANSWER");
                Page.Send(Message.Fail);
                break;
            case "guest_silent":
                Toast.Warn("ROOM_GUEST_SILENT");
                break;
            case "disband":
                Toast.Info(_wasCutOff ? "ROOM_PLACE_LOST" : "房间解散");
                OnPutOut();
                break;
            case "master_loss":
                Toast.Info("链接断开");
                OnPutOut();
                break;
            case "kick":
                Toast.Info("ROOM_KICKED");
                OnPutOut();
                break;
            default:
                Toast.Error(reason);
                Page.Send(Message.Fail);
                break;
        }
    }

    private void OnPutOut()
    {
        Page.Send(Message.Fail);
        OnLeft();
    }

    /// <summary>On a server the master may start before it hears of a player who has just joined.</summary>
    private void OnStart(Json room)
    {
        if (SeatsOf(room).Any(IsSelf))
        {
            Page.Trigger(Event.Start, room);
            return;
        }
        Leave();
        Toast.Info("ROOM_JUST_BEGUN");
    }

    private void OnLine(Json news)
    {
        var works = news["works"].Flag;
        var seat = news["id"].Text == "" ? HostSeat : SeatOf(news["id"].Text);
        var id = seat["user"]["id"].Text;
        if (!seat.Exists || (works ? !_away.Remove(id) : !_away.Add(id)))
            return;
        seat[Member.IsAway] = !works;
        Page.Send(Message.PlayerLine, NewsOf(seat).With("works", works));
        Page.RefreshUI();
    }

    private static Json NewsOf(Json seat) =>
        Json.Object()
            .With("id", seat["user"]["id"].Text)
            .With("name", seat["user"]["name"].Text)
            .With("identity", seat["identity"].Int);

    /// <summary>Also reads the role from the record: a disconnected master may have come back as a member.</summary>
    private void TakeRoom(Json room)
    {
        // Whoever was ready, or is just getting ready, has not seen this map.
        if (InRoom() && !IsMaster() && IsOnOtherMap(room))
        {
            Cancel();
            Toast.Info(Texts.Translate("ROOM_OTHER_MAP", room[Room.MapInfo]["name"].Text));
        }
        if (!room[Room.Running].Flag)
            CorrectMaster(room);
        Hold(room);
        var own = Members.FirstOrDefault(IsSelf, Json.Missing);
        State[IS_RUNNING] = room[Room.Running].Flag;
        State[IS_MASTER] = own[Member.IsMaster].Flag;
        State[IS_READY] = own[Member.IsReady].Flag && !IsMaster();
        State[IS_ALL_READY] = IsAllReady();
    }

    private bool IsOnOtherMap(Json room)
    {
        var (before, now) = (GetRoom()[Room.MapInfo], room[Room.MapInfo]);
        return GetRoom()[Room.Id].Text == room[Room.Id].Text
            && before[CustomMapInfo.No].Text != now[CustomMapInfo.No].Text;
    }

    /// <summary>The record is the last one that a master has sent, and the centre may have named another member since.</summary>
    private void CorrectMaster(Json room)
    {
        if (ConnectManager.RoomService.NamedMaster is not { } id)
            return;
        SetMaster(room, id, isRunning: false);
        formatRoom(room);
    }

    /// <summary>
    /// In a waiting room the old master has left. In a battle the old master may only have lost the line, and keeps a seat
    /// until <see cref="End"/> finds out who is still there.
    /// </summary>
    private void SetMaster(Json room, string id, bool isRunning)
    {
        var members = room[Room.PlayerData];
        var isUnnamed = Room.IsUnnamed(room);
        foreach (var former in members.Where(member => member[Member.IsMaster].Flag).ToList())
        {
            if (former[Member.Id].Text == id)
                continue;
            former[Member.IsMaster] = false;
            if (!isRunning && !IsSelf(former))
                members.Remove(former);
        }
        if (members.FirstOrDefault(member => member[Member.Id].Text == id) is not { } master)
            return;
        members.Remove(master);
        members.Insert(0, master.With(Member.IsMaster, true).With(Member.IsReady, false));
        if (isUnnamed)
            room[Room.RoomName] = Room.NameAfter(master);
    }

    private bool IsAllReady() => Members.All(member => member[Member.IsMaster].Flag || member[Member.IsReady].Flag);

    private Json? FindGuest(Json player) =>
        Guests.FirstOrDefault(guest => guest[Member.Id].Text == player[Member.Id].Text);

    /// <summary>The news of somebody who came while the scenes changed has reached no page.</summary>
    private void TakeMembers(Json players)
    {
        ChangeRoom(refreshRoom(GetRoom(), players));
        foreach (var player in players.Where(player => player["user"].IsObject))
            AddMember(player);
    }

    private void AddMember(Json player)
    {
        if (Members.Any(member => member[Member.Id].Text == player[Member.Id].Text))
            return;
        Members.Add(checkPlayer(GetRoom(), player).With(Member.Num, NextPlayerNum()));
        Sync();
    }

    private void RemoveMember(Json player)
    {
        _away.Remove(player[Member.Id].Text);
        if (SeatOf(player[Member.Id].Text) is { Exists: true } seat)
            Page.Send(Message.PlayerLeft, NewsOf(seat));
        if (FindGuest(player) is { } guest)
            Members.Remove(guest);
        Sync();
    }

    private void SetMemberReady(Json player, bool isReady)
    {
        FindGuest(player)?[Member.IsReady] = isReady;
        Sync();
    }

    private void ReplaceMember(Json player)
    {
        if (FindGuest(player) is { } guest)
        {
            var moves = player["identity"].Int != guest["identity"].Int;
            if (moves && !MayMove(guest[Member.Id].Text))
                player["identity"] = guest["identity"];
            // Nobody takes a friend's name in the room. The number is the name in an anonymous one, and not the player's to choose.
            player["user"]["name"] = guest["user"]["name"];
            var place = Members.ToList().IndexOf(guest);
            Members[place] = checkPlayer(GetRoom(), player).With(Member.Num, guest[Member.Num]);
        }
        Sync();
    }

    /// <summary>The former master may have lost the line before whoever has just joined had a seat.</summary>
    private void BecomeMaster(bool isRunning)
    {
        if (!Members.Any(IsSelf))
            Members.Add(checkPlayer(GetRoom(), MakePlayer()).With(Member.Num, NextPlayerNum()));
        SetMaster(GetRoom(), OwnId, isRunning);
        State[IS_RUNNING] = isRunning;
        State[IS_MASTER] = true;
        State[IS_READY] = false;
        State[IS_ALL_READY] = IsAllReady();
        Sync();
        if (!isRunning)
            Page.Trigger(SystemEvent.RoomAllPlayer);
    }
}
