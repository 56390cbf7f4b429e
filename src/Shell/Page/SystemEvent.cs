namespace Kiv;

using static SystemValue;

/// <summary>What pages ask of the program's services. Pages and components derive classes of their own ids from it.</summary>
public class SystemEvent
{
    public static readonly SystemValue
        IsAuthorized = Gain, Authorized = Gain, GuestLogin = Gain, AuthLogin = Gain, TestLogin = Gain,
        CodeLogin = Gain, Logout = Gain, Permission = Gain, SyncInfo = Gain, ShareWechat = Gain, JumpScene = Gain,
        BackScene = Gain, ReplaceScene = Gain, ChangeName = Gain, ChangeAvatar = Gain, ChangeCountry = Gain,
        GetPreference = Gain, UpdatePreference = Gain, GetRealStatus = Gain, SetRealInfo = Gain, GetCount = Gain,
        GenerateName = Gain, SetRead = Gain, GetChannel = Gain, Stat = Gain, Feedback = Gain, ShowAd = Gain,
        PreAd = Gain, SubmitLeaderboard = Gain, AddAchievement = Gain, UpdateLocation = Gain, SaveRecord = Gain,
        LoadRecord = Gain, ShareLocal = Gain, InviteFriend = Gain, ConfirmFriend = Gain, CancelFriend = Gain,
        SceneJoinLobby = Gain, SceneLeaveLobby = Gain, SceneUpdateLeaderboard = Gain, SceneNumberLeaderboard = Gain,
        SceneListLeaderboard = Gain, SceneHistoryLeaderboard = Gain, SceneBatchUpdateLeaderboard = Gain,
        MapCustomList = Gain, MapCustomCreate = Gain, MapCustomLike = Gain, MapCustomCollect = Gain, MapEvent = Gain,
        RoomInitPlayer = Gain, RoomCreate = Gain, RoomDisband = Gain, RoomStart = Gain, RoomEnd = Gain,
        RoomJoinPlayer = Gain, RoomLeavePlayer = Gain, RoomKickPlayer = Gain, RoomTransferMaster = Gain,
        RoomReadyPlayer = Gain, RoomCancelPlayer = Gain, RoomChangePlayer = Gain, RoomChange = Gain,
        RoomSendChat = Gain, RoomAll = Gain, RoomBack = Gain, RoomAllPlayer = Gain, CenterConnect = Gain,
        CenterDisconnect = Gain, CenterSwitchConnect = Gain, MatchJoin = Gain, MatchLeave = Gain, TeamInvite = Gain,
        TeamCreate = Gain, TeamKickPlayer = Gain, TeamJoinPlayer = Gain, TeamLeavePlayer = Gain, TeamJoinLobby = Gain,
        TeamLeaveLobby = Gain, TeamReadyPlayer = Gain, TeamRefresh = Gain, DataSkill = Gain, DataBuff = Gain,
        DataObject = Gain, DataAttr = Gain, DataAttrGroup = Gain, TouchEnter = Gain, TouchLeave = Gain,
        ConnectChat = Gain, ConnectOpenChat = Gain, LeaveChat = Gain, OpenChat = Gain, CloseChat = Gain,
        SendChat = Gain, ResetChat = Gain, GetUpdateFriendChat = Gain, GetListChat = Gain, ValidCode = Gain,
        Online = Gain, Check = Gain, QueryZone = Gain, SetZone = Gain, TouchThreshold = Gain, JumpOut = Gain;
}
