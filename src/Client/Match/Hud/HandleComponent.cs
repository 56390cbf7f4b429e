namespace project.game.component;

using Game.Defines;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>
/// The only way from the HUD to a match. It owns the page's state under "handle", and turns the HUD's actions and the
/// map's gestures into commands and into requests to the map. The battle page and the replay page each build one.
/// </summary>
public sealed partial class HandleComponent : NodeComponent
{
    public const string COMPONENT_KEY = "handle";

    public readonly BasePage Page;
    public readonly CommonComponent Common;
    public Json state = Json.Missing;

    /// <summary>The page serves the next scene too, so answers that come late must not reach it.</summary>
    private bool _isDestroyed;

    /// <summary>The match is being replayed after a reconnect, so its reports are not announced.</summary>
    private bool _isCatchingUp;

    public HandleComponent(BasePage page, CommonComponent common)
    {
        Page = page;
        Common = common;
        page.RegisterComponent(this, InitState());
    }

    /// <summary>Keeps the badges of the HUD. A replay has none.</summary>
    public GuideComponent? Guide { get; init; }

    /// <summary>Tells the player who else has given up, or else has left.</summary>
    public Action<string, bool> OnSurrender { get; init; } =
        (name, hasLeft) =>
            Toast.Info(string.Format(Texts.Translate(hasLeft ? "ONLINE_PLAYER_LEFT" : "ONLINE_GAVE_UP"), name));

    public string GetKey() => COMPONENT_KEY;

    public Json InitState()
    {
        var deployMode = CacheTools.GetVal(StoredDeployMode, StandingOrder.Retain, player: false);
        state = Json.Object()
            .With(Keys.ChooseIndex, -1)
            .With(Keys.AllowScroll, true)
            .With(Keys.RatioValue, CacheTools.GetVal(StoredRatio, 1f, player: false))
            .With(Keys.DeployTimerValue, StoredOrderValue(StoredDeployTimer, StandingOrder.Timer, choice: 1))
            .With(Keys.DeployNumberValue, StoredOrderValue(StoredDeployNumber, StandingOrder.Number, choice: 1))
            .With(Keys.DeployRetainValue, StoredOrderValue(StoredDeployRetain, StandingOrder.Retain, choice: 0))
            .With(Keys.OrderChoices, DescribeOrderChoices())
            .With(Keys.AllMoveCoolTime, 8)
            .With(Keys.AllMoveCoolTimeEnd, 0)
            .With(Keys.HandleModelMultiple, CacheTools.GetVal(StoredMultiple, true, player: false))
            .With(Keys.HandleModelContinuous, CacheTools.GetVal(StoredContinuous, false, player: false))
            .With(Keys.ChangeMessageScoreList, Json.List())
            .With(Keys.ChangeMessageExpList, Json.List())
            .With(Keys.ChangeMessageGoldList, Json.List())
            .With(Keys.EventMessageList, Json.List())
            .With(Keys.TouchThresholdList, Json.List())
            .With(Keys.BuildList, Json.List())
            .With(Keys.UnitList, Json.List())
            .With(Keys.FallenHeroes, 0)
            .With(Keys.MiniMapScale, 1)
            .With(Keys.ShowMode, DefaultView)
            .With(Keys.TableMode, CacheTools.GetVal(StoredTableMode, "direct", player: false))
            .With(Keys.MiniMapShow, CacheTools.GetVal(StoredMiniMap, true, player: false))
            .With(Keys.ShowType, "player")
            .With(Keys.ModeActionType, "build")
            .With("deploy", true)
            .With(Keys.RatioShow, true)
            .With(Keys.HandleShow, true)
            .With(Keys.DeployHandleShow, true)
            .With(Keys.InstallBuyLevel, 1)
            .With(Keys.FormationKey, "1")
            .With(Keys.SelectBuildHandleType, NoHold);
        SetDeployMode(deployMode);
        return state;
    }

    public void OnInit()
    {
        InitMoves();
        InitBuildMenu();
        InitBuildList();
        InitAiming();
        InitMachines();
        InitHeroes();
        InitTalents();
        InitShop();
        InitBadges();
        InitView();
        PlayerRequest.OnChangeInfo(WhileAlive<Json>(OnPlayerInfo));
        PlayerRequest.OnChangeItem(WhileAlive<Json>(OnItems));
        PlayerRequest.OnChangeMessage(WhileAlive<Json>(OnGain));
        PlayerRequest.OnEventMessage(WhileAlive<Json>(OnEventMessage));
    }

    public void OnDestroy() => _isDestroyed = true;

    /// <summary>
    /// Runs when the match is ready: reads what the player starts with, and sends the drag settings to the map.
    /// </summary>
    public void InitData()
    {
        var rules = GameCoreManager.single.MapConfig;
        if (rules is not { SkillDisabled: true })
            PlayerRequest.GetDirectList(skills => state[Keys.SkillList] = skills.Copy());
        PlayerRequest.GetCommandList(commands => state[Keys.CommandList] = commands.Copy());
        PlayerRequest.GetItemList(OnItems);
        PlayerRequest.GetPlayerInfo(SetPlayerInfo);
        RefreshCoolTimes();
        RefreshMenuNumbers();

        Page.Trigger(CoreSystemEvent.Multiple, state[Keys.HandleModelMultiple].Flag);
        Page.Trigger(CoreSystemEvent.Continuous, state[Keys.HandleModelContinuous].Flag);
        Page.Trigger(CoreSystemEvent.ChangeTableMode, state[Keys.TableMode].Text);
        Page.Trigger(CoreSystemEvent.InitFormation, state[Keys.FormationKey].Text);
        if (rules is not null)
            state[Keys.MatchRules] = Json.List(rules.GetRuleKeys().Select(rule => (Json)rule));
        Page.RefreshUI();
    }

    public void ShowScore() => Set(Keys.ScoreShow, true);

    /// <summary>Forgets the captures and kills that have not been shown yet.</summary>
    public void Clear() => Set(Keys.EventMessageList, Json.List());

    public void BeginCatchUp()
    {
        _isCatchingUp = true;
        CloseMenu();
    }

    /// <summary>Commands that were in flight when the connection dropped may never be answered.</summary>
    public void EndCatchUp()
    {
        _isCatchingUp = false;
        _selectCardInFlight = false;
        _badgeInFlight = false;
        PlayerRequest.GetItemList(OnItems);
        PlayerRequest.GetPlayerInfo(SetPlayerInfo);
        _announcedLevel = state[Keys.SelfInfo][SelfInfo.Level].Int;
        ReadChosenCards();
        OfferTalents(mayWait: true);
        Clear();
    }

    private void SetPlayerInfo(Json player)
    {
        state[Keys.SelfInfo] = player;
        foreach (var command in state[Keys.CommandList])
            command[DirectInfo.Value] = player[SelfInfo.MachineTypeMap][command[DirectInfo.Key].Text].Int;
    }

    private void Set(string stateKey, Json value)
    {
        state[stateKey] = value;
        Page.RefreshUI();
    }

    private Action<T> WhileAlive<T>(Action<T> handler) =>
        value =>
        {
            if (!_isDestroyed)
                handler(value);
        };

    /// <summary>The answer to a command. A refusal has been told to the player already.</summary>
    private Action<bool> OnSuccess(Action handler) =>
        WhileAlive<bool>(worked =>
        {
            if (worked)
                handler();
        });

    /// <summary>The answer to a command whose outcome shows on the map.</summary>
    private static void Ignore(bool worked) { }

    /// <summary>A building's cell as commands carry it.</summary>
    private static byte[] Cell(Json text) => MathTools.ToVector2Byte(text.Text);

    private static byte[] Cell(object? cell) => MathTools.ToVector2Byte((Vector2Int)cell!);

    private static object?[] Cells(IEnumerable<Json> texts) => [.. texts.Select(Cell)];

    private static void Play(SoundType sound) => GameCenter.single?.PlayEFF(sound);

    /// <summary>What the component raises on the page after an action of the player. Lessons wait for these.</summary>
    public static class Event
    {
        /// <summary>With a flag when the deploy panel opens or closes, without one after a standing order.</summary>
        public static readonly SystemValue Deploy = SystemValue.Gain;
        public static readonly SystemValue LevelUp = SystemValue.Gain;
        public static readonly SystemValue SelectCard = SystemValue.Gain;
        public static readonly SystemValue GoTo = SystemValue.Gain;
        public static readonly SystemValue BuildUp = SystemValue.Gain;
        public static readonly SystemValue UseSkill = SystemValue.Gain;

        /// <summary>An item was bought.</summary>
        public static readonly SystemValue UseTool = SystemValue.Gain;
        public static readonly SystemValue Install = SystemValue.Gain;
        public static readonly SystemValue DeployRetain = SystemValue.Gain;
        public static readonly SystemValue DeployNumber = SystemValue.Gain;
        public static readonly SystemValue DeployTimer = SystemValue.Gain;
        public static readonly SystemValue PathSelect = SystemValue.Gain;

        /// <summary>An item was dropped on the map.</summary>
        public static readonly SystemValue ItemUsed = SystemValue.Gain;
    }
}
