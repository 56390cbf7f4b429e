namespace project.core.component;

using Game.Managers;
using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.core.request;

/// <summary>
/// What every page shares and what stays when the scene changes: the player's record, the loading view, the dialogs, the
/// settings and the reactions to network and login messages. Its state lies under "common", and the template "Common"
/// shows it. A page gets it with <see cref="Of"/>, after registering itself.
/// </summary>
public sealed partial class CommonComponent : GlobalNodeComponent
{
    public const string COMPONENT_KEY = "common";

    /// <summary>Requests that the component raises on its page.</summary>
    public static class Event
    {
        /// <summary>The loading view has closed.</summary>
        public static readonly SystemValue LoadEnd = SystemValue.Gain;
        public static readonly SystemValue UserChange = SystemValue.Gain;
        public static readonly SystemValue UserRefresh = SystemValue.Gain;

        /// <summary>With the new level, once, in the menu.</summary>
        public static readonly SystemValue UserLevelUp = SystemValue.Gain;
        public static readonly SystemValue Logout = SystemValue.Gain;
    }

    /// <summary>
    /// The bus keeps one handler for a message, so this component forwards those it handles under these ids.
    /// </summary>
    public static class Message
    {
        /// <summary>Sent to the component: runs <see cref="CommonComponent.Ready"/>.</summary>
        public static readonly SystemValue Ready = SystemValue.Gain;
        public static readonly SystemValue Reconnecting = SystemValue.Gain;
        public static readonly SystemValue ReconnectSuccess = SystemValue.Gain;
        public static readonly SystemValue ReconnectFail = SystemValue.Gain;

        /// <summary>With the failure code.</summary>
        public static readonly SystemValue LoginFail = SystemValue.Gain;

        /// <summary>The scene that was asked for could not be opened, and this one stays.</summary>
        public static readonly SystemValue JumpFail = SystemValue.Gain;
    }

    public Json state = Json.Object();

    private readonly RewardedAdverts _adverts;
    private Action? userCb;
    private Action? loginCb;
    private Action<Json>? loadCb;
    private string page = "";

    /// <summary>Counts the profile loads, so that cloud data which arrives after one is not loaded over it.</summary>
    private int _profileLoads;
    private object? _profileOwner;

    /// <summary>Why the last attempt to load the profile has failed; empty when it has not.</summary>
    private string _loadError = "";

    public CommonComponent(BasePage page)
    {
        Page = page;
        _adverts = new(this);
        Arrivals = new(this);
        page.RegisterGlobalComponent(this, InitState());
        GlobalComponentManager.single.Register(this);
        IsInitialized = true;
        AppVersionService.OnUpgradeRequired += new UpgradeNotice(this).Show;
    }

    public BasePage Page { get; private set; }
    public bool IsInitialized { get; }
    public Arrivals Arrivals { get; }
    public bool IsInMenu => Page.rootPage is game.page.MainPage;

    private static ICoreApi Account => CoreRequest.CoreApi;

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static CommonComponent Of(BasePage page) =>
        GlobalComponentManager.single.GetOrCreate<CommonComponent>(page) ?? new(page);

    public string GetKey() => COMPONENT_KEY;

    public Json GetState() => state;

    public void OnPage(BasePage page)
    {
        Page = page;
        InitOptions();
        // A dialog belongs to the scene that has opened it.
        if (_scenePage != page.rootPage)
            CloseAllPanels();
        _scenePage = page.rootPage;
    }

    public void OnInit()
    {
        _scenePage = Page.rootPage;
        InitOptions();
        InitNetworkEvents();
        InitDialogEvents();
        InitLoadingEvents();
        InitSettingEvents();
        InitUserProfileEvents();
        InitFeedbackEvents();
        InitAuthEvents();
        InitMiscEvents();
    }

    public void OnDestroy() { }

    public bool IsEditor() => state[Keys.Editor].Flag;

    public bool IsDebug() => IsEditor() || Project.Debug;

    public bool IsTest() => Project.Channel.channel == "Test";

    public void SetPage(string name) => page = name;

    public string GetPage() => page;

    /// <summary>Waits for the advert that the caller starts with the request <c>ShowAd</c>.</summary>
    /// <param name="plane">1 raffle, 2 reward, 3 activity; any other has nothing to claim.</param>
    public void ShowAd(int plane, Action<bool>? cb) => _adverts.Await(plane, cb);

    /// <summary>The profile of the present login has been loaded.</summary>
    public bool HasProfile => ReferenceEquals(_profileOwner, AuthConnect.player);

    /// <summary>
    /// Opens the store of the player who has logged in, and loads the profile. A second load ends a new player's guides.
    /// </summary>
    /// <param name="finalData">The backend's copy of the profile; empty for a new or local player.</param>
    public void Login(Json finalData)
    {
        _profileLoads++;
        CacheTools.LoadPlayer(KnownPlayers.Current?.Store ?? AuthConnect.player.GetPlayerId());
        _profileOwner = AuthConnect.player;
        Account.LoadUserData(finalData);
        Account.Login();
        CoreRequest.OnUserChange(OnUserChange);
        CoreRequest.OnGetReward(ShowReward);
        ShowLoginState();
        Page.Send(SystemMessage.LoginFinish);
        loginCb?.Invoke();
    }

    public void RegisterLoginBack(Action? cb) => loginCb = cb;

    public void RegisterUserChange(Action? cb) => userCb = cb;

    public void ClearUserRefresh() => userCb = null;

    public Json GetUser() => state[Keys.User];

    public string GetUserId() => GetUser()["showId"].Text;

    public void GetUser(Action<Json> cb)
    {
        if (GetUser().Exists)
            cb(GetUser());
        else
            RefreshUser(() => cb(GetUser()));
    }

    /// <summary>Reads the player's record from the profile again.</summary>
    public void RefreshUser(Action? cb = null) =>
        CoreRequest.Self(user =>
        {
            StoreUser(user);
            cb?.Invoke();
            Page.Trigger(Event.UserRefresh);
        });

    public void RefreshData(Action? cb = null) => RefreshUser(cb);

    public void SyncUserData() => Account.SyncUserData(null);

    public void SyncUserDataNow() => Account.SyncUserDataNow(null);

    public void SaveUserData(Json data) => Page.Trigger(SystemEvent.SaveRecord, data);

    public void LoadUserData(Action<Json>? cb)
    {
        loadCb = cb;
        Page.Trigger(SystemEvent.LoadRecord);
    }

    public void InitData() => GetConfig();

    public void GetConfig() => CoreRequest.Config(config => SetForPage(Keys.Config, config));

    public void GetServerConfig() =>
        Fetch(Config.Get, "获取服务端配置失败: ", config => SetForPage(Keys.ServerConfig, config));

    public void GetAnnouncementList() =>
        Fetch(
            done => Announcement.GetList(null, done),
            "获取公告列表失败: ",
            list => Page.Send(SystemMessage.ShowAnnouncement, list)
        );

    public void GetCampaignList() =>
        Fetch(
            done => Announcement.GetCampaignList(null, done),
            "获取活动列表失败: ",
            list => Page.Send(SystemMessage.ShowCampaign, list)
        );

    /// <summary>Connects the game server's lobby client.</summary>
    public void Connect() => SceneConnect.Connect(success => LogTools.Info("scene connect:{0}", [success]));

    private Json InitState()
    {
        state = Json.Object()
            .With(Keys.Channel, ChannelManager.Channel())
            .With(Keys.Debug, Project.Debug)
            .With(Keys.Single, Project.Single)
            .With(Keys.Editor, Project.Editor)
            .With(Keys.MaxReconnectTimes, 7)
            .With(Keys.ReconnectTimes, 0)
            .With(Keys.LogUiList, Json.List())
            .With(Keys.LogDataList, Json.List())
            .With(Keys.LogType, "DATA")
            .With(Keys.Loading, 0)
            .With(Keys.LoadingText, "LOADING")
            .With(Keys.IsLoading, true)
            .With(Keys.IsWaiting, false)
            .With(Keys.WaitingText, "WAITING")
            .With(Keys.CountryIndex, -1)
            .With(Keys.CountrySelect, Json.List())
            .With(Keys.User, Json.Object())
            .With(Keys.LoadingEnd, false)
            .With(Keys.LoadingProcess, 0)
            .With(Keys.TipInfo, TipTools.Get())
            .With(Keys.DevicePlatform, GameCenter.GetDevicePlatform())
            .With(Keys.QqGroup, Manager.settings.qqGroup)
            .With(Keys.HasChatGroup, ChatGroupAddress != "")
            .With(Keys.AppVersion, GameCenter.GetVersion())
            .With(Keys.GameSettingInfo, Json.Object());
        return state;
    }

    private void OnUserChange(Json user)
    {
        StoreUser(user);
        Page.Trigger(Event.UserChange);
        userCb?.Invoke();
    }

    private void StoreUser(Json user)
    {
        LogTools.Data("Self", "Data", user.ToString());
        state[Keys.CountryValue] = user["country"];
        state[Keys.NeedsName] = GameSingleManager.single.NeedsName();
        SetForPage(Keys.User, user);
    }

    private void ShowLoginState()
    {
        state[Keys.IsLogin] = Account.IsLogin();
        state[Keys.HasAccount] = Auth.IsLogin();
        ShowPlayerCode();
    }

    /// <summary>Asks the backend, unless the player has no account.</summary>
    private static void Fetch(Action<Action<Json, string>> request, string failure, Action<Json> use)
    {
        if (!Auth.IsLogin())
            return;
        request(
            (answer, error) =>
            {
                if (error == "")
                    use(answer);
                else
                    LogTools.Error(failure + error);
            }
        );
    }

    /// <summary>Writes a value that only this component's panels show.</summary>
    private void Set(string key, Json value)
    {
        state[key] = value;
        Page.RefreshChildUI(this);
    }

    /// <summary>Writes a value that the whole page may show.</summary>
    private void SetForPage(string key, Json value)
    {
        state[key] = value;
        Page.RefreshUI();
    }

    /// <summary>Close hides the panel of this flag, and so does Cancel if it has such a button.</summary>
    private void OnDismiss(string eventKey, string flag, bool canCancel = false)
    {
        Page.OnEvent(eventKey, UIEvent.Close, () => SetForPage(flag, false));
        if (canCancel)
            Page.OnEvent(eventKey, UIEvent.Cancel, () => SetForPage(flag, false));
    }
}
