namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using Kiv.Halvex;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.request;
using project.game.view;
using BattleView = project.game.view.BattleView;

/// <summary>
/// The page of the battle scene, for every kind of live match. The scene's spaces own the match and the HUD commands
/// it; this page owns what stands around it: the ready sequence, pause and speed, a lesson's tasks, the result and the
/// way out.
/// </summary>
public sealed partial class SinglePage : NodePage
{
    public const string PAGE_KEY = "SinglePage";

    /// <summary>How long the loading cover stays over a board that is ready: its first, slow frames pass unseen.</summary>
    internal const float CoverSeconds = 0.25f;

    private const float GoalSeconds = 20;

    internal readonly BasePage Page;
    internal readonly CommonComponent Common;
    internal readonly NetworkComponent Network;
    internal readonly PlayerRoomComponent PlayerRoom;
    internal readonly GuideComponent Guide;
    internal readonly HandleComponent Handle;
    internal readonly Json state = InitState();

    private BattlePart[] _parts = [];

    /// <summary>Only offline matches have one.</summary>
    private FirstMatch? _firstMatch;

    public SinglePage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, state);
        Common = CommonComponent.Of(page);
        Network = NetworkComponent.Of(page);
        PlayerRoom = PlayerRoomComponent.Of(page, Network, Common);
        Guide = new(page);
        Handle = new(page, Common)
        {
            Guide = Guide,
            OnSurrender = (side, name, hasLeft) => Get<BattleRoom>().OnSurrender(side, name, hasLeft),
        };
        Common.OnGameSettingClick = () => Get<BattleControls>().ShowGameSetting();
        CloseGuard = new(() => state[Keys.StartGame].Flag && !Get<BattleControls>().IsDecided && IsLostByClosing)
        {
            Title = "离开确认标题",
            Warning = "BATTLE_QUIT_LOSES",
            BeforeAsking = () => Get<BattleControls>().PrepareToClose(),
        };
        Common.InitBattleSettings();
    }

    /// <summary>Asks before the battle is lost with the window.</summary>
    internal CloseGuard CloseGuard { get; }

    /// <summary>The scene has ended.</summary>
    internal bool IsGone { get; private set; }

    internal static GameSingleManager Profile => GameSingleManager.single;
    internal static GameCoreManager Tables => GameCoreManager.single;
    internal static bool IsLesson => Tables.MapType == MapType.Single;
    internal static bool IsMatch => Tables.MapType == MapType.Match;
    internal static SingleView? View => ViewRoot.Get<SingleView>();

    internal Json MapInfo => state[Keys.MapInfo];
    internal static bool IsOnline => PlayerService.single.IsOnline;

    /// <summary>Online the role can also be lost: a master whose line was cut comes back as a member.</summary>
    internal bool IsMaster => IsOnline ? Kiv.Halvex.Client.RoomRuntimeMaster : state[Keys.Master].Flag;

    /// <summary>The sides of a room fight each other, and not the map together.</summary>
    internal bool IsRoomBattle => Tables.MapType == MapType.Room && MapInfo["classes"].Text == "battle";

    /// <summary>Whoever has fought can meet again in the same room.</summary>
    internal bool IsInRoom => IsOnline && !IsMatch && PlayerRoom.InRoom();
    internal bool HasEnded => state[Keys.End].Flag;

    /// <summary>The battle runs on this computer for others too, who are still fighting.</summary>
    internal bool EndsForOthers =>
        IsOnline && IsMaster && PlayerRoom.IsLocal() && !PlayerRoom.IsAlone() && !Get<BattleNews>().OnlyComputersFight;

    private bool IsLostByClosing => IsOnline ? EndsForOthers : !IsLesson && !Trial.IsRunning;

    public void OnInit()
    {
        Page.Receive(CoreSystemMessage.GameConnect, Connect);
        Page.On(CommonComponent.Event.LoadEnd, StartPlay);
        _parts =
        [
            new BattleControls(this),
            new BattleNews(this),
            new FrameWatch(this),
            new BattleWarnings(this),
            new LessonTasks(this),
            new BattleResult(this),
            new BattleReport(this),
            new BattleRoom(this),
        ];
    }

    internal T Get<T>()
        where T : BattlePart => _parts.OfType<T>().Single();

    public void OnDestroy()
    {
        IsGone = true;
        Get<FrameWatch>().Stop();
        GameCenter.single.RecoverySpeed();
        Common.OnGameSettingClick = null;
        CloseGuard.Dispose();
        BattleOverlay.Hide();
        BattleView.Hide();
        LogView.Hide();
    }

    private static Json InitState() =>
        Json.Object()
            .With(Keys.Main, true)
            .With(Keys.Speed, 1)
            .With(Keys.TimerMode, "normal")
            .With(Keys.CountDown, 0)
            .With(Keys.WaitTime, 0)
            .With(Keys.BossTime, 0)
            .With(Keys.StartTime, -1)
            .With(Keys.ShowBottom, true)
            .With(
                Keys.MapConfig,
                Json.Object()
                    .With("itemDisabled", false)
                    .With("badgeDisabled", false)
                    .With("goldDisabled", false)
                    .With("teamMode", false)
                    .With("timeOut", 0)
                    .With("rankRule", "elimination")
                    .With("expMultiplier", 1)
            );

    internal static void Play(SoundType sound) => GameCenter.single.PlayEFF(sound);

    /// <summary>For reports to the backend whose failure changes nothing.</summary>
    internal static void IgnoreAnswer(bool worked) { }

    /// <summary>In scaled time, and not at all once the scene has ended.</summary>
    internal void After(float seconds, Action action) =>
        GameCenter.single.WaitSeconds(
            seconds,
            () =>
            {
                if (!IsGone)
                    action();
            }
        );

    private static bool HasRebels() =>
        PlayerService.single.BetweenFrames(() =>
            PlayerService.single.GameLogicModule!.BuildList.Any(build => build.ParentKey == BuildFamily.Rebel)
        );

    private void Connect()
    {
        Handle.InitData();
        state[Keys.Online] = IsOnline;
        state[Keys.MapType] = IsMatch && Profile.GetMatchMode() == "ranked" ? "Ranked" : $"{Tables.MapType}";
        state[Keys.MapInfo] = DescribeMap().Copy();
        state[Keys.ScoreCounts] = Tables.EndType == "score" && Tables.MapType == MapType.Endless;
        if (state[Keys.ScoreCounts].Flag)
            CloseGuard.Warning = BattleControls.ScoreIsLost;
        state[Keys.ShowEvent] =
            Tables.MapType is MapType.Local or MapType.Custom or MapType.Room
            && PlayerRequest.GetEventList() is { Count: > 0 };
        // The pause panel says what wins a match.
        if (IsMatch && Tables.GetMatchMap(MapInfo["id"].Int) is { } mode)
            MapInfo["desc"] = mode.Desc;
        if (Tables.MapType == MapType.Challenge)
        {
            var withoutTarget = HasRebels() ? "BATTLE_REBEL_GOAL" : "BATTLE_CAMPAIGN_GOAL";
            var hasTarget = PlayerService.single.GameLogicModule?.TargetBuild is not null;
            state[Keys.Goal] = hasTarget ? "BATTLE_RACE_GOAL" : withoutTarget;
            var rival = Json.Object().With("aiMode", Profile.GetMapMode()).With("difficulty", Tables.Difficulty);
            state[Keys.RivalStrength] = AiModes.Describe(rival);
        }
        else if (MapInfo["type"].Text == "fight")
        {
            state[Keys.Goal] = "BATTLE_RACE_GOAL";
        }
        else if (IsRoomBattle)
        {
            state[Keys.Goal] = HasRebels() ? "BATTLE_REBEL_GOAL" : "BATTLE_ROOM_GOAL";
        }
        if (IsLesson)
            Get<LessonTasks>().StartLesson();
        else if (Tables.MapType is MapType.Challenge or MapType.Endless)
            ApplyFeatures();
        if (MapInfo["type"].Text is "score" or "defend")
            Handle.Get<Dock>().ShowScore();
        if (IsMatch && Tables.TimeOut >= 1)
            state.With(Keys.TimerMode, "countdown").With(Keys.CountDown, Tables.TimeOut);
        // The clock of these maps counts up to a best time, and the limit stands below it.
        else if (Tables.TimeOut >= 1)
            state.With(Keys.TimeLimit, true).With(Keys.CountDown, Tables.TimeOut);
        Page.Log("Data", "Map", MapInfo.ToString());
        if (ReportedMap() is var (kind, key) && !Common.IsTest())
            MapRequest.StartPlayMap(kind, key, IgnoreAnswer);
        Page.RefreshUI();
        Get<BattleRoom>().WatchRoom();
    }

    private static Json DescribeMap() =>
        Tables.MapType switch
        {
            MapType.Single => GameRequest.GetSingleMapInfo(Tables.RealId) ?? Json.Object(),
            MapType.Challenge => Define.GetRefererData("mapChallenge", $"{Tables.RealId}"),
            MapType.Endless => Define.GetRefererData("mapEndless", $"{Tables.RealId}"),
            MapType.Local => Profile.GetLocalMap(Tables.RealId) ?? Json.Object(),
            MapType.Custom => Profile.GetSelectCustomMap(),
            MapType.Room => Profile.GetRoomInfo()["mapInfo"],
            _ => Profile.GetMatchInfo()["mapInfo"],
        };

    /// <summary>How the backend knows the map; null for the kinds of map whose plays it does not count.</summary>
    internal (string Kind, string Key)? ReportedMap() =>
        Tables.MapType switch
        {
            MapType.Challenge => ("challenge", MapInfo["id"].Text),
            MapType.Endless => ("endless", MapInfo["id"].Text),
            MapType.Custom => ("custom", MapInfo["map_no"].Text),
            _ => null,
        };

    private void ApplyFeatures()
    {
        foreach (var feature in MapInfo["features"])
        {
            var value = feature["value"];
            switch (feature["key"].Text)
            {
                case "Tip":
                    state[Keys.MapTip] = value;
                    break;
                case "Teach":
                    Guide.ShowGuide(value.Text);
                    break;
                case "WaitTime":
                    state[Keys.WaitTime] = value.Int * 1000;
                    break;
                case "BossTime" when Tables.MapType == MapType.Challenge:
                    state[Keys.BossTime] = value.Int;
                    break;
            }
        }
    }

    /// <summary>The loading cover has closed.</summary>
    private void StartPlay()
    {
        if (IsMatch || IsRoomBattle || Tables.MapConfig is { ItemCardMode: true })
        {
            BattleView.Show();
            _firstMatch = IsOnline ? null : new();
            Page.Round("battleView", FitBattleView);
            if (BattleView.Instance?.GetCardHand() is { } hand)
                BindCardHand(hand);
        }
        if (ConnectManager.RoomService.HasReturned)
            OnReadyComplete();
        else
            BattleOverlay.ShowReady(IsMatch, OnReadyComplete, Get<BattleReport>().BuildConfig());
        Page.Trigger(CoreSystemEvent.GameReady);
        if (!IsLesson)
        {
            state[Keys.Untaught] = !Profile.GetFinishedGuides().Contains(1);
            // Online, hints would be in the way of everybody but a newcomer whom a friend has brought.
            if (!IsOnline || state[Keys.Untaught].Flag)
                Guide.ShowGuide(Global.FirstBattleGuide, finish: () => Guide.ShowGuide(Global.AllOutGuide));
            return;
        }
        Get<LessonTasks>().ShowLessonGuide();
    }

    /// <summary>As a document it would lie above the pause panel.</summary>
    private void FitBattleView()
    {
        var isShown = state["handle"]["showMode"].Text != "machine" && !state[Keys.StopShow].Flag;
        BattleView.SetVisible(isShown);
        // Its notes would lie over the talents.
        var isChoosing = Handle.Get<TalentChoice>().IsOpen;
        var isPlaying =
            isShown
            && !isChoosing
            && state[Keys.StartGame].Flag
            && !state[Keys.End].Flag
            && !Get<BattleNews>().IsBeaten;
        _firstMatch?.Update(isPlaying);
    }

    private void OnReadyComplete()
    {
        state[Keys.StartTime] = Page.time;
        Page.Set(Keys.StartGame, true);
        Get<FrameWatch>().Start();
        ShowGoal();
    }

    /// <summary>It goes after a while, since it covers a part of the map. The pause menu names it again.</summary>
    private void ShowGoal()
    {
        // Before, the lesson's title stands there.
        if (IsLesson)
            Notify.ShowPersistent(Get<LessonTasks>().OpenTask["name"].Text);
        var isTold =
            Tables.MapType is MapType.Challenge or MapType.Endless or MapType.Match || state[Keys.Goal].Text != "";
        if (!isTold)
            return;
        Page.Set(Keys.GoalShow, true);
        After(GoalSeconds, () => Page.Set(Keys.GoalShow, false));
    }

    private void BindCardHand(CardHand hand)
    {
        var aiming = Handle.Get<Aiming>();
        hand.OnCardDown = aiming.AimCard;
        hand.OnCardDragging = () => Page.Trigger(CoreSystemEvent.SelectItemTarget);
        hand.OnCardRelease = aiming.DropCard;
        hand.OnCardCancel = () =>
        {
            aiming.CancelAim();
            Page.Trigger(CoreSystemEvent.CancelItemTarget);
        };
    }
}
