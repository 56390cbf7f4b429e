namespace project.game.component;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;
using project.game.define;

/// <summary>Timed activities of the main menu. It offers the yearly summary to an account that has one.</summary>
public sealed class ActivityComponent : NodeComponent
{
    public const string COMPONENT_KEY = "activity";

    [StateKey]
    public const string SUMMARY_SHOW = "summaryShow",
        SUMMARY_DATA = "summaryData";

    /// <summary>The summary is offered and was never opened on this device.</summary>
    [StateKey]
    public const string SUMMARY_NEW = "summaryNew";

    [EventKey]
    public const string SHOW_SUMMARY = "activityShowSummary";

    private const string OpenedKey = "SUMMARY_2025_OPENED";

    /// <summary>
    /// Of panels for a raffle, for signing in every day and for its rewards. Nothing here fills them or answers them yet.
    /// </summary>
    private static readonly (string Type, string Key, string Label)[] KeysOfPanels =
    [
        ("eventKey", "activityShowRaffle", "显示抽奖"),
        ("eventKey", "activityShowCheck", "显示签到"),
        ("eventKey", "activityShowReward", "显示奖励"),
        (COMPONENT_KEY, "raffleShow", "抽奖显示"),
        (COMPONENT_KEY, "checkShow", "签到显示"),
        (COMPONENT_KEY, "rewardShow", "奖励显示"),
        (COMPONENT_KEY, "raffleData", "抽奖数据"),
        (COMPONENT_KEY, "checkData", "签到数据"),
        (COMPONENT_KEY, "rewardData", "奖励数据"),
        (COMPONENT_KEY, "rewardTime", "奖励刷新时间"),
    ];

    private readonly BasePage _page;
    private readonly Json _state = Json.Object();

    public ActivityComponent(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, _state);
    }

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(ActivityComponent), COMPONENT_KEY);
        foreach (var (type, key, label) in KeysOfPanels)
            RefData.AddRef(type, key, label);
        Define.AddRef("SignTaskWrap", "签到任务结构", SignTaskWrap.fields);
        Define.AddRef("SignTaskInfo", "签到任务信息", SignTaskInfo.fields);
        Define.AddRef("UserActivityInfo", "用户活动记录", UserActivityInfo.fields);
        Define.AddRef("UserSupplyInfo", "用户军备信息", UserSupplyInfo.fields);
    }

    public string GetKey() => COMPONENT_KEY;

    public void OnInit() => _page.OnClick(SHOW_SUMMARY, OpenSummary);

    public void OnDestroy() { }

    public void InitData()
    {
        var summary = (AuthConnect.player.Instance ?? Json.Missing)["summary_2025"];
        var isOffered = summary is { Exists: true, Text.Length: > 0 };
        _state[SUMMARY_SHOW] = isOffered;
        _state[SUMMARY_NEW] = isOffered && CacheTools.GetVal(OpenedKey, 0, player: false) == 0;
        if (isOffered)
            _state[SUMMARY_DATA] = summary.Text;
        _page.RefreshUI();
    }

    public void OpenSummary()
    {
        var code = Uri.EscapeDataString(_state[SUMMARY_DATA].Text);
        App.OpenLink($"{SettingsAsset.Load<LinkSettings>().siteUrl}/year_summary/home?code={code}");
        CacheTools.SetVal(OpenedKey, 1, player: false);
        _state[SUMMARY_NEW] = false;
        _page.RefreshUI();
    }
}
