namespace project.game.page;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;
using project.core.view.richtext;
using project.game.component;
using project.game.request;

/// <summary>
/// The controller of the main menu's scene. It makes the components and the <see cref="page.Menu"/>, whose parts answer
/// the controls, and puts the player back where they left.
/// </summary>
public sealed partial class MainPage : NodePage
{
    /// <summary>In the scene's parameter: the flag of the page to open, in place of the one that the player left.</summary>
    public const string OPEN_PARAM = "open";

    private const string CrashNotice = "crashNotice";

    private readonly ActivityComponent _activity;

    /// <summary>What opens by itself when the loading view has gone.</summary>
    private Action _greet;

    public MainPage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, Json.Object());
        Common = CommonComponent.Of(page);
        Rank = new RankComponent(page, Common);
        Record = new RecordComponent(page);
        Network = NetworkComponent.Of(page);
        PlayerRoom = PlayerRoomComponent.Of(page, Network, Common);
        Match = MatchComponent.Of(page, Network);
        _activity = new ActivityComponent(page);
        Guide = new GuideComponent(page);
        Friends = FriendComponent.Of(page, Common);
        _ = new ChatComponent(page);
        Chat = new ChatConnection(page, Friends);
        Party = TeamComponent.Of(page, Common, Friends);
        Menu = new Menu(this, PartsOf);
        _greet = Menu.Get<Lessons>().FirstTip;
        page.Receive(CoreSystemMessage.GameConnect, OnGameConnect);
        page.Receive(CoreSystemMessage.GameReconnect, OnGameReconnect);
        page.On(CommonComponent.Event.LoadEnd, OnLoadEnd);
    }

    /// <summary>It runs before the components exist, so their controls are bound later.</summary>
    public void OnInit() => LogTools.Log("MainPage OnInit");

    public void OnDestroy()
    {
        Common.ClearUserRefresh();
        RichTextActions.Default = null;
    }

    private void OnGameConnect()
    {
        LogTools.Process("GameConnect");
        // The game may have stayed open since yesterday.
        GameSingleManager.single.InitUserDaily();
        Common.InitData();
        Common.RegisterUserChange(OnUserChange);
        RefreshAllData();
        Common.Ready();
        Common.SetPage("main");
        Menu.Get<MenuConnection>().Start();
        Menu.Get<DiamondShop>().Start();
        Friends.Connect();
        if (Page.param[OPEN_PARAM] is { Exists: true } page)
        {
            // A replay leads back here with the same parameter.
            Page.param.Remove(OPEN_PARAM);
            Menu.Open(page.Text);
        }
        else
        {
            ReturnFrom(History.Prev());
        }
        TellNotice();
        if (LogOfCrash is not null)
            Page.Every(CrashNotice, 1, TellCrash);
    }

    private void OnGameReconnect()
    {
        LogTools.Process("GameReconnect");
        RefreshAllData();
        // These show copies of what the player owns and has won.
        if (Menu.Top is CollectionPage or SinglePlayerPage)
            Menu.Top.Open();
        TellNotice();
    }

    /// <summary>
    /// Behind all other notices, and behind the way back into a battle, whose seat is kept for a minute only.
    /// </summary>
    private void TellCrash()
    {
        if (ConfirmDialog.IsShowing || MatchTicket.Find() is not null)
            return;
        Page.CancelRound(CrashNotice);
        ConfirmDialog.Alert("提示", Texts.Translate("LAST_GAME_CRASHED", LogOfCrash));
        LogOfCrash = null;
    }

    private void TellNotice()
    {
        var profile = GameSingleManager.single;
        if (profile.TakeOlderCopy() is { } copy)
        {
            new DecisionDialog("PROFILE_SERVER_OLDER", "PROFILE_USE_SERVERS", "PROFILE_USE_OWN", Decide)
            {
                Text = "PROFILE_SERVER_OLDER_TEXT",
            }.ShowDialog();

            void Decide(bool isOwn)
            {
                if (isOwn)
                    return;
                profile.UseCopy(copy);
                RefreshAllData();
            }
        }
        else if (profile.TakeNotice() is { } notice)
        {
            ConfirmDialog.Alert("提示", notice);
        }
    }

    private void RefreshAllData()
    {
        Menu.Get<MatchModes>().LoadChoice();
        Rank.LoadTrophy();
        Common.RefreshData(() =>
        {
            Menu.ShowProfile();
            _activity.InitData();
        });
        GameRequest.RefreshData();
    }

    private void OnUserChange()
    {
        // The player may quit right after a purchase, and go on with another device.
        Common.SyncUserDataNow();
        Menu.ShowProfile();
        Common.TellLevel();
    }

    private void ReturnFrom(string scene)
    {
        if (scene == Menu.ReplayScene && Replays.IsReturning())
            _greet = Menu.Get<Replays>().ShowReplays;
        else if (scene is Menu.EditorScene or Menu.BattleScene or Menu.ReplayScene)
            ReturnFromMap(GameSingleManager.single);
        else if (scene == CommonComponent.LoginScene)
            // The author's page that the last player looked at is not restored for this one.
            CacheTools.SetObjVal(WorkshopStore.Author, Json.Object(), player: false);
    }

    /// <summary>Opens the page from which the last map was chosen.</summary>
    private void ReturnFromMap(GameSingleManager profile)
    {
        switch (profile.GetMapType())
        {
            case MapTypes.Single:
                _greet = Menu.Get<Lessons>().OpenBeforeTour;
                break;
            case MapTypes.Challenge:
                Menu.Get<SinglePlayerPage>().ShowTab(MapTypes.Challenge);
                Menu.Get<CampaignMaps>().ShowAfterBattle(profile.GetSelectChallengeMapId(), profile.GetMapMode());
                break;
            case MapTypes.Endless:
                Menu.Get<SinglePlayerPage>().ShowTab(MapTypes.Endless);
                Menu.Get<EndlessMaps>().RefreshEndless(profile.GetSelectEndlessMapId());
                break;
            case MapTypes.Room:
                Menu.Get<RoomPage>().Return();
                break;
            case MapTypes.Custom:
                Menu.Get<WorkshopPage>().Return();
                break;
            case MapTypes.Local:
                Menu.Get<WorkshopPage>().ReturnToOwnMaps();
                break;
        }
    }

    private void OnLoadEnd()
    {
        var greet = _greet;
        _greet = Menu.Get<Lessons>().FirstTip;
        greet();
        Common.TellLevel();
        Menu.Get<Rewards>().FollowDays();
        Menu.Get<ReturnToBattle>().Offer();
        Common.GetCampaignList();
        Common.GetAnnouncementList();
    }

    public static class Message
    {
        public static readonly SystemValue RefreshProp = SystemValue.Gain;
        public static readonly SystemValue RefreshEquip = SystemValue.Gain;
        public static readonly SystemValue HideUI = SystemValue.Gain;
        public static readonly SystemValue ShowUI = SystemValue.Gain;
    }
}
