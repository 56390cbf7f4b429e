namespace project.game.component;

using Game.Spaces;
using Hexmarch;
using Kiv;
using static StandingOrder;

/// <summary>
/// What a drag between buildings does: the share of the troops that goes, or the standing order that it sets, and the way
/// that it takes.
/// </summary>
public sealed class OrderBar : HudPart
{
    /// <summary>The share of a move. While DEPLOY_SHOW is set, every move is a standing order of the chosen mode instead.</summary>
    [StateKey]
    public const string RATIO_VALUE = "ratioValue",
        DEPLOY_SHOW = "deployShow",
        DEPLOY_HANDLE_MODEL = "deployHandleModel",
        DEPLOY_TIMER_VALUE = "deployTimerValue",
        DEPLOY_NUMBER_VALUE = "deployNumberValue",
        DEPLOY_RETAIN_VALUE = "deployRetainValue",
        ORDER_CHOICES = "orderChoices";

    [StateKey]
    private const string DEPLOY_TIMER_SHOW = "deployTimerShow",
        DEPLOY_NUMBER_SHOW = "deployNumberShow",
        DEPLOY_RETAIN_SHOW = "deployRetainShow",
        DEPLOY_HANDLE_SHOW = "deployHandleShow",
        RATIO_SHOW = "ratioShow",
        HANDLE_SHOW = "handleShow",
        ORDER_IDLE = "orderIdle",
        LARGEST_ROOM = "largestRoom",
        HANDLE_MODEL_MULTIPLE = "handleModelMultiple",
        HANDLE_MODEL_CONTINUOUS = "handleModelContinuous";

    [EventKey]
    private const string SELECT_RATIO = "selectRatio",
        DEPLOY = "deploy",
        SELECT_DEPLOY_HANDLE = "selectDeployHandle",
        SELECT_DEPLOY_TIMER = "selectDeployTimer",
        SELECT_DEPLOY_NUMBER = "selectDeployNumber",
        SELECT_DEPLOY_RETAIN = "selectDeployRetain",
        CHOOSE_HANDLE_MODEL = "chooseHandleModel";

    // In the device's store.
    private const string StoredRatio = "HANDLE-USER-RATIO-VALUE";
    private const string StoredMode = "HANDLE-USER-DEPLOY-HANDLE";
    private const string StoredTimer = "HANDLE-USER-DEPLOY-TIMER-VALUE";
    private const string StoredNumber = "HANDLE-USER-DEPLOY-NUMBER-VALUE";
    private const string StoredRetain = "HANDLE-USER-DEPLOY-RETAIN-VALUE";
    private const string StoredMultiple = "HANDLE-USER-MULTIPLE";
    private const string StoredContinuous = "HANDLE-USER-CONTINUOUS";

    /// <summary>The buttons of a row, from left to right.</summary>
    private static readonly string[] Options = ["25", "50", "75", "100"];

    public OrderBar(HandleComponent hud)
        : base(hud)
    {
        State
            .With(RATIO_SHOW, true)
            .With(RATIO_VALUE, CacheTools.GetVal(StoredRatio, 1f, player: false))
            .With(DEPLOY_HANDLE_SHOW, true)
            .With(DEPLOY_TIMER_VALUE, StoredValue(StoredTimer, Timer, choice: 1))
            .With(DEPLOY_NUMBER_VALUE, StoredValue(StoredNumber, Number, choice: 1))
            .With(DEPLOY_RETAIN_VALUE, StoredValue(StoredRetain, Retain, choice: 0))
            .With(ORDER_CHOICES, DescribeChoices())
            .With(HANDLE_SHOW, true)
            .With(HANDLE_MODEL_MULTIPLE, CacheTools.GetVal(StoredMultiple, true, player: false))
            .With(HANDLE_MODEL_CONTINUOUS, CacheTools.GetVal(StoredContinuous, false, player: false));
        ShowMode(CacheTools.GetVal(StoredMode, Retain, player: false));

        Page.OnClick(SELECT_RATIO, (string option) => ChooseRatio(option));
        Page.OnEvent(DEPLOY, UIEvent.Click, () => ShowStandingOrders(true));
        Page.OnEvent(DEPLOY, UIEvent.Close, () => ShowStandingOrders(false));
        Page.OnClick(SELECT_DEPLOY_HANDLE, (string mode) => ChooseMode(mode));
        BindValue(SELECT_DEPLOY_TIMER, Timer, DEPLOY_TIMER_VALUE, StoredTimer, HandleComponent.Event.DeployTimer);
        BindValue(SELECT_DEPLOY_NUMBER, Number, DEPLOY_NUMBER_VALUE, StoredNumber, HandleComponent.Event.DeployNumber);
        BindValue(SELECT_DEPLOY_RETAIN, Retain, DEPLOY_RETAIN_VALUE, StoredRetain, HandleComponent.Event.DeployRetain);
        Page.OnClick(CHOOSE_HANDLE_MODEL, (string model) => FlipDragModel(model));
    }

    public StandingOrder ChosenOrder => ChosenIn(State);

    /// <summary>The choices of each mode by name: "retain1" to "timer4".</summary>
    public static Json DescribeChoices()
    {
        var choices = Json.Object();
        foreach (var (mode, values) in Choices)
        {
            foreach (var (i, value) in values.Index())
                choices[$"{mode}{i + 1}"] = value;
        }
        return choices;
    }

    protected internal override void OnMatchReady() => SendDragModel();

    /// <summary>Tells the map what a drag collects. No paths are drawn in the table view.</summary>
    public void SendDragModel()
    {
        Page.Trigger(CoreSystemEvent.Multiple, State[HANDLE_MODEL_MULTIPLE].Flag);
        var drawsPath = State[HANDLE_MODEL_CONTINUOUS].Flag && !Hud.Get<Overview>().IsOpen;
        Page.Trigger(CoreSystemEvent.Continuous, drawsPath);
    }

    /// <summary>The bar warns of a standing order for which every building of the player is too small.</summary>
    public void CheckChosenOrder()
    {
        if (!State[DEPLOY_SHOW].Flag)
            return;
        var room = Hud.Get<BuildList>().LargestRoom;
        var isIdle = !ChosenOrder.SendsFrom(room);
        if (isIdle == State[ORDER_IDLE].Flag && room == State[LARGEST_ROOM].Int)
            return;
        State[LARGEST_ROOM] = room;
        Set(ORDER_IDLE, isIdle);
    }

    private static int StoredValue(string key, string mode, int choice) =>
        FindOffered(mode, CacheTools.GetVal(key, Choices[mode][choice], player: false), choice);

    private void ChooseRatio(string option)
    {
        if (Options.Contains(option))
            Set(RATIO_VALUE, int.Parse(option) / 100f);
        if (KeepsChoices)
            CacheTools.SetVal(StoredRatio, State[RATIO_VALUE].Float, player: false);
    }

    private void ShowStandingOrders(bool show)
    {
        Set(DEPLOY_SHOW, show);
        CheckChosenOrder();
        Page.Trigger(HandleComponent.Event.Deploy, show);
    }

    private void ChooseMode(string mode)
    {
        ShowMode(mode);
        CheckChosenOrder();
        if (KeepsChoices)
            CacheTools.SetVal(StoredMode, mode, player: false);
        Page.RefreshUI();
    }

    private void ShowMode(string mode)
    {
        State[DEPLOY_HANDLE_MODEL] = mode;
        State[DEPLOY_TIMER_SHOW] = mode == Timer;
        State[DEPLOY_NUMBER_SHOW] = mode == Number;
        State[DEPLOY_RETAIN_SHOW] = mode == Retain;
    }

    private void BindValue(string eventKey, string mode, string stateKey, string storeKey, SystemValue chosen) =>
        Page.OnClick(
            eventKey,
            (string option) =>
            {
                if (Array.IndexOf(Options, option) is >= 0 and var index)
                    Set(stateKey, Choices[mode][index]);
                CheckChosenOrder();
                if (KeepsChoices)
                    CacheTools.SetVal(storeKey, State[stateKey].Int, player: false);
                Page.Trigger(chosen);
            }
        );

    private void FlipDragModel(string model)
    {
        if (model == "multiple")
            Set(HANDLE_MODEL_MULTIPLE, !State[HANDLE_MODEL_MULTIPLE].Flag);
        else if (model == "continuous")
            Set(HANDLE_MODEL_CONTINUOUS, !State[HANDLE_MODEL_CONTINUOUS].Flag);
        SendDragModel();
        if (!KeepsChoices)
            return;
        CacheTools.SetVal(StoredMultiple, State[HANDLE_MODEL_MULTIPLE].Flag, player: false);
        CacheTools.SetVal(StoredContinuous, State[HANDLE_MODEL_CONTINUOUS].Flag, player: false);
    }
}
