namespace project.game.page;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.view;
using project.core.view.richtext;
using project.game.component;
using project.game.view;

/// <summary>
/// The controller of the main menu. It keeps the menu's whole state, builds its components and answers every control.
/// Each sub-page is a flag of the state and has a file of this class.
/// </summary>
public sealed partial class MainPage : NodePage
{
    private const string BattleScene = "Single";
    private const string EditorScene = "Create";
    private const string ReplayScene = "Record";
    private const string CastleScene = "Castle";
    private const string LoginScene = "Login";

    private Json state = Json.Missing;

    public MainPage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, InitState());
        Common = CommonComponent.Of(page);
        Rank = new RankComponent(page, Common);
        Rank.OnRankDataUpdated += RefreshRankPageView;
        Rank.OnBoardFailed += () => View?.GetRankPage()?.ShowFailure();
        Rank.OnRankDataUpdated += PatchTrophyToState;
        Rank.OnRankDataUpdated += ShowWorkshopRanks;
        Record = new RecordComponent(page);
        Network = NetworkComponent.Of(page);
        PlayerRoom = PlayerRoomComponent.Of(page, Network, Common);
        Match = MatchComponent.Of(page, Network);
        Activity = new ActivityComponent(page);
        Rank.OnRankDataUpdated += RefreshMapRanks;
        Guide = new GuideComponent(page);
    }

    public BasePage Page { get; }
    public CommonComponent Common { get; }
    public RankComponent Rank { get; }
    public RecordComponent Record { get; }
    public NetworkComponent Network { get; }
    public PlayerRoomComponent PlayerRoom { get; }
    public MatchComponent Match { get; }
    public ActivityComponent Activity { get; }
    public GuideComponent Guide { get; }

    /// <summary>None while the scene has no document view.</summary>
    public MainView? View => ViewRoot.Get<MainView>();

    /// <summary>The player has no account, so nothing may ask a server.</summary>
    private static bool IsOffline => !Auth.IsLogin();

    public Json InitState() =>
        state = Json.Object()
            .With(START_GAME, true)
            .With(START, true)
            .With(UNIT_INFO_LIST, Json.List())
            .With(CAMPAIGN_LIST, Json.List())
            .With(OVERLAY_SUB, true)
            .With(GAME_UI, true)
            .With(CHOOSE_INDEX, -1)
            .With(TASK_SHOW, true)
            .With(MAIN_PAGE, true)
            .With(MATCH_PAGE, false)
            .With(MATCH_MAP_ID, 0)
            .With(MATCH_MAP_NAME, MapSelect.RandomNameKey)
            .With(MATCH_MAP_ICON, MapSelect.RandomIcon)
            .With(SINGLE_PAGE, false)
            .With(DESCRIBE_TYPE, FirstHelpTopic)
            .With(TZ_RANK_HISTORY, "now")
            .With(WORKSHOP_SELECT_TYPE, "all")
            .With(USER_TROPHY, 0)
            .With(OFFLINE, IsOffline);

    /// <summary>Binds the handlers. It runs before the components exist.</summary>
    public void OnInit()
    {
        LogTools.Log("MainPage OnInit");
        InitInfoEvents();
        InitGuideEvents();
        InitSingleEvents();
        InitWorkshopEvents();
        InitNetworkRoomEvents();
        InitTaskRankEvents();
        InitCharacterEvents();
        InitBattleEvents();
        InitSystemEvents();
        InitData();
    }

    public void OnDestroy()
    {
        StopChecks();
        Common.ClearUserRefresh();
        RichTextActions.Default = null;
    }

    public void Close()
    {
        string[] pages =
        [
            USER_PAGE,
            RANK_PAGE,
            TASK_PAGE,
            STORE_PAGE,
            DEAL_PAGE,
            EMAIL_PAGE,
            MESSAGE_PAGE,
            SCIENCE_PAGE,
        ];
        foreach (var key in pages)
            state[key] = false;
        Page.RefreshUI();
    }

    private void InitBattleEvents()
    {
        Page.Receive(Message.ShowUI, () => Set(GAME_UI, true));
        Page.Receive(Message.HideUI, () => Set(GAME_UI, false));
        InitCampaignEvents();
        InitEndlessEvents();
        InitMapRankEvents();
        InitMatchEvents();
    }

    /// <summary>Changes one member of the state and shows it.</summary>
    private void Set(string key, Json value)
    {
        state[key] = value;
        Page.RefreshUI();
    }

    /// <summary>Leaves the menu behind the loading view.</summary>
    private void JumpTo(string scene)
    {
        // The periodic upload ends with the menu.
        Common.SyncUserDataNow();
        Common.ReadyJump();
        Page.Trigger(SystemEvent.JumpScene, scene);
    }

    public static class Message
    {
        public static readonly SystemValue RefreshProp = SystemValue.Gain;
        public static readonly SystemValue RefreshEquip = SystemValue.Gain;
        public static readonly SystemValue HideUI = SystemValue.Gain;
        public static readonly SystemValue ShowUI = SystemValue.Gain;
    }
}
