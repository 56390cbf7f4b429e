/*
 * Names the ids that serve as keys on the page's bus: a handler is bound to one with On or Receive
 * and reached with Trigger or Send. Each field reads Gain once, when the class is initialized, and
 * is readonly from then on, so both sides meet by using the same field. An id says nothing of the
 * type of its value, so they must also agree on the overload. A derived class reaches these same
 * fields through its own name and gets no copies.
 */
namespace Kiv;

using static SystemValue;

/// <summary>
/// What pages ask of the program's services. Pages and components derive classes of their own ids from it.
/// </summary>
public class SystemEvent
{
    /// <summary>
    /// The initializers run from top to bottom, so moving a field changes at which read of Gain it
    /// gets its value. The bus needs the ids to differ: two equal ones would share one entry, and
    /// the later handler of the same value type would replace the former.
    /// </summary>
    public static readonly SystemValue IsAuthorized = Gain;
    public static readonly SystemValue Authorized = Gain;
    public static readonly SystemValue GuestLogin = Gain;
    public static readonly SystemValue AuthLogin = Gain;
    public static readonly SystemValue TestLogin = Gain;
    public static readonly SystemValue CodeLogin = Gain;
    public static readonly SystemValue Logout = Gain;
    public static readonly SystemValue Permission = Gain;
    public static readonly SystemValue SyncInfo = Gain;
    public static readonly SystemValue ShareWechat = Gain;
    /// <summary>
    /// If a handler of string is bound to this id, Trigger(JumpScene, "a") calls it, but
    /// Trigger(JumpScene) looks for a handler without a value, finds none and does nothing.
    /// </summary>
    public static readonly SystemValue JumpScene = Gain;
    public static readonly SystemValue BackScene = Gain;
    /// <summary>
    /// A handler that must outlast the scene has to be bound in the OnInit of a component given to
    /// RegisterGlobalComponent. Destroy drops the entries of ids that no global component has asked
    /// for.
    /// </summary>
    public static readonly SystemValue ReplaceScene = Gain;
    public static readonly SystemValue ChangeName = Gain;
    public static readonly SystemValue ChangeAvatar = Gain;
    public static readonly SystemValue ChangeCountry = Gain;
    /// <summary>
    /// Trigger returns nothing, so an answer needs a way of its own, such as a message that the
    /// page takes with Receive.
    /// </summary>
    public static readonly SystemValue GetPreference = Gain;
    public static readonly SystemValue UpdatePreference = Gain;
    public static readonly SystemValue GetRealStatus = Gain;
    public static readonly SystemValue SetRealInfo = Gain;
    public static readonly SystemValue GetCount = Gain;
    public static readonly SystemValue GenerateName = Gain;
    public static readonly SystemValue SetRead = Gain;
    public static readonly SystemValue GetChannel = Gain;
    public static readonly SystemValue Stat = Gain;
    public static readonly SystemValue Feedback = Gain;
    public static readonly SystemValue ShowAd = Gain;
    public static readonly SystemValue PreAd = Gain;
    public static readonly SystemValue SubmitLeaderboard = Gain;
    public static readonly SystemValue AddAchievement = Gain;
    public static readonly SystemValue UpdateLocation = Gain;
    public static readonly SystemValue SaveRecord = Gain;
    public static readonly SystemValue LoadRecord = Gain;
    public static readonly SystemValue ShareLocal = Gain;
    public static readonly SystemValue InviteFriend = Gain;
    public static readonly SystemValue ConfirmFriend = Gain;
    public static readonly SystemValue CancelFriend = Gain;
    public static readonly SystemValue SceneJoinLobby = Gain;
    public static readonly SystemValue SceneLeaveLobby = Gain;
    public static readonly SystemValue SceneUpdateLeaderboard = Gain;
    public static readonly SystemValue SceneNumberLeaderboard = Gain;
    public static readonly SystemValue SceneListLeaderboard = Gain;
    public static readonly SystemValue SceneHistoryLeaderboard = Gain;
    public static readonly SystemValue SceneBatchUpdateLeaderboard = Gain;
    public static readonly SystemValue MapCustomList = Gain;
    public static readonly SystemValue MapCustomCreate = Gain;
    public static readonly SystemValue MapCustomLike = Gain;
    public static readonly SystemValue MapCustomCollect = Gain;
    public static readonly SystemValue MapEvent = Gain;
    /// <summary>
    /// On and Receive fill different registries, so a handler bound to this id with Receive is
    /// reached by Send and not by Trigger.
    /// </summary>
    public static readonly SystemValue RoomInitPlayer = Gain;
    public static readonly SystemValue RoomCreate = Gain;
    public static readonly SystemValue RoomDisband = Gain;
    public static readonly SystemValue RoomStart = Gain;
    public static readonly SystemValue RoomEnd = Gain;
    public static readonly SystemValue RoomJoinPlayer = Gain;
    public static readonly SystemValue RoomLeavePlayer = Gain;
    public static readonly SystemValue RoomKickPlayer = Gain;
    public static readonly SystemValue RoomTransferMaster = Gain;
    public static readonly SystemValue RoomReadyPlayer = Gain;
    public static readonly SystemValue RoomCancelPlayer = Gain;
    public static readonly SystemValue RoomChangePlayer = Gain;
    public static readonly SystemValue RoomChange = Gain;
    public static readonly SystemValue RoomSendChat = Gain;
    public static readonly SystemValue RoomAll = Gain;
    public static readonly SystemValue RoomBack = Gain;
    public static readonly SystemValue RoomAllPlayer = Gain;
    /// <summary>
    /// A handler runs to its end before Trigger returns. The registries have no lock, so work that
    /// ends on another thread should come back through the page's Sync before it uses the bus.
    /// </summary>
    public static readonly SystemValue CenterConnect = Gain;
    public static readonly SystemValue CenterDisconnect = Gain;
    public static readonly SystemValue CenterSwitchConnect = Gain;
    public static readonly SystemValue MatchJoin = Gain;
    public static readonly SystemValue MatchLeave = Gain;
    public static readonly SystemValue TeamInvite = Gain;
    public static readonly SystemValue TeamCreate = Gain;
    public static readonly SystemValue TeamKickPlayer = Gain;
    public static readonly SystemValue TeamJoinPlayer = Gain;
    public static readonly SystemValue TeamLeavePlayer = Gain;
    public static readonly SystemValue TeamJoinLobby = Gain;
    public static readonly SystemValue TeamLeaveLobby = Gain;
    public static readonly SystemValue TeamReadyPlayer = Gain;
    public static readonly SystemValue TeamRefresh = Gain;
    /// <summary>
    /// No overload takes two values, so a request with several parts has to pack them into one,
    /// such as a Json object.
    /// </summary>
    public static readonly SystemValue DataSkill = Gain;
    public static readonly SystemValue DataBuff = Gain;
    public static readonly SystemValue DataObject = Gain;
    public static readonly SystemValue DataAttr = Gain;
    public static readonly SystemValue DataAttrGroup = Gain;
    public static readonly SystemValue TouchEnter = Gain;
    public static readonly SystemValue TouchLeave = Gain;
    public static readonly SystemValue ConnectChat = Gain;
    public static readonly SystemValue ConnectOpenChat = Gain;
    public static readonly SystemValue LeaveChat = Gain;
    public static readonly SystemValue OpenChat = Gain;
    public static readonly SystemValue CloseChat = Gain;
    public static readonly SystemValue SendChat = Gain;
    public static readonly SystemValue ResetChat = Gain;
    public static readonly SystemValue GetUpdateFriendChat = Gain;
    public static readonly SystemValue GetListChat = Gain;
    public static readonly SystemValue ValidCode = Gain;
    public static readonly SystemValue Online = Gain;
    /// <summary>
    /// A derived class that declares a field of the same name hides this one. The two are then set
    /// by separate reads of Gain, and a handler bound through one name is not meant for the other.
    /// </summary>
    public static readonly SystemValue Check = Gain;
    public static readonly SystemValue QueryZone = Gain;
    public static readonly SystemValue SetZone = Gain;
    /// <summary>
    /// The type of a number counts: Trigger(TouchThreshold, 5) looks only for a handler of int, and
    /// 5f only for one of float.
    /// </summary>
    public static readonly SystemValue TouchThreshold = Gain;
    public static readonly SystemValue JumpOut = Gain;

    /// <summary>Opens the local network in place of the centre. The answers are those of the centre.</summary>
    public static readonly SystemValue LocalConnect = Gain;

    /// <summary>What the player has typed for the room that is joined next; empty for none.</summary>
    public static readonly SystemValue RoomPassword = Gain;
}
