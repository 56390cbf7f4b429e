/*
 * Gives each notice from the game's services to the shown page its own number, so that a receiver
 * can tell them apart by comparing SystemValue values. The fields take their numbers from the one
 * counter behind SystemValue.Gain, and any other code that reads Gain draws on the same counter.
 * The runtime fills them in one pass when the class is initialised, so no setup call is needed.
 */
namespace Kiv;

using static SystemValue;

/// <summary>What the program's services tell the page that is shown.</summary>
public class SystemMessage
{
    /// <summary>
    /// Initialisers run in the order written and Gain raises the counter before it returns, so the
    /// numbers rise from name to name. If nothing has drawn a number yet, None is 1, IsAuthorized 2
    /// and Authorized 3; if another table took 40 first, None is 41. None is therefore not
    /// default(SystemValue), whose value is 0. A name added in the middle shifts the later ones, so
    /// do not save the numbers or send them to another process. The fields are static readonly, not
    /// constants, so they cannot be case labels in a switch; compare them with ==.
    /// </summary>
    public static readonly SystemValue
        None = Gain, IsAuthorized = Gain, Authorized = Gain, AppNeedUpgrade = Gain, RequestPermission = Gain,
        RefusePermission = Gain, InitApp = Gain, InitAppKey = Gain, InitResource = Gain, ConnectSuccess = Gain,
        ConnectFail = Gain, NetworkOffline = Gain, ServiceStatus = Gain, Reconnecting = Gain, ReconnectSuccess = Gain,
        ReconnectFail = Gain, AutoLogin = Gain, AppNeedLogin = Gain, LoginFinish = Gain, LoginSuccess = Gain,
        LogoutSuccess = Gain, ChangeNameSuccess = Gain, ChangeAvatarSuccess = Gain, ChangeCountrySuccess = Gain,
        SyncInfoSuccess = Gain, GetPreference = Gain, SetRealStatus = Gain, GetRealStatus = Gain, GetCount = Gain,
        GenerateName = Gain, GetChannel = Gain, LoginFail = Gain, HalvexError = Gain, HalvexTimeout = Gain,
        ShowAdSuccess = Gain, LoadingProject = Gain, LoadingScene = Gain, LoadedScene = Gain, SocialLogout = Gain,
        NamespaceConnect = Gain, NamespaceConnectSuccess = Gain, AuthOtherLogin = Gain, AuthInvitedFriend = Gain,
        AuthConfirmedFriend = Gain, AuthRefuseFriend = Gain, EventNotice = Gain, SceneInvitedTeam = Gain,
        SceneJoinRoom = Gain, SceneJoinLobby = Gain, SceneLeaveLobby = Gain, SceneUpdateLeaderboard = Gain,
        SceneNumberLeaderboard = Gain, SceneListLeaderboard = Gain, SceneHistoryLeaderboard = Gain,
        SceneBatchUpdateLeaderboard = Gain, MapCustomList = Gain, MapCustomCreate = Gain, MapCustomLike = Gain,
        MapCustomCollect = Gain, MapEvent = Gain, RefreshUserData = Gain, LoadRecord = Gain, SaveRecord = Gain,
        RoomConnectSuccess = Gain, RoomConnectFail = Gain, CenterConnectSuccess = Gain, CenterConnectFail = Gain,
        CenterReconnecting = Gain, CenterReconnectSuccess = Gain, CenterReconnectFail = Gain, MatchStatus = Gain,
        MatchSuccess = Gain, MatchFailed = Gain, ServerShutdown = Gain, RoomJoinPlayer = Gain, RoomLeavePlayer = Gain,
        RoomReadyPlayer = Gain, RoomCancelPlayer = Gain, RoomEnd = Gain, RoomChangeInfo = Gain,
        RoomChangeInfoPlayer = Gain, RoomKickPlayer = Gain, RoomFind = Gain, RoomList = Gain, RoomPlayerList = Gain,
        RoomStart = Gain, RoomCreate = Gain, RoomJoin = Gain, RoomBecomeMaster = Gain, RoomTransferMasterResult = Gain,
        RoomChat = Gain, TeamConnectSuccess = Gain, TeamConnectFail = Gain, TeamKickPlayer = Gain,
        TeamJoinPlayer = Gain, TeamLeavePlayer = Gain, TeamJoinLobby = Gain, TeamLeaveLobby = Gain,
        TeamReadyPlayer = Gain, TeamChangeInfo = Gain, TeamChangeInfoPlayer = Gain, TeamLeave = Gain,
        TeamCreate = Gain, TeamInvited = Gain, GetDataSkill = Gain, GetDataBuff = Gain, GetDataObject = Gain,
        GetDataAttr = Gain, GetDataAttrGroup = Gain, ValidCode = Gain, Init = Gain, Start = Gain, End = Gain,
        Ready = Gain, StartTime = Gain, EndTime = Gain, ShowTask = Gain, UpdateTask = Gain, ServiceMessage = Gain,
        NeedRefresh = Gain, Process = Gain, Message = Gain, Error = Gain, OnlineResult = Gain, ShowAnnouncement = Gain,
        HideAnnouncement = Gain, ShowCampaign = Gain, ReconnectChat = Gain, ConnectChat = Gain,
        ConnectChatSuccess = Gain, UnReadNumberChat = Gain, UpdateFriendChat = Gain, ReceiveChat = Gain,
        ListChat = Gain, ZoneList = Gain, ZoneInfo = Gain;
}
