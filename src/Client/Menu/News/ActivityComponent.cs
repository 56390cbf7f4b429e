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

    /// <summary>For panels of a raffle, of a daily sign-in and of its rewards, which a game may add. Ours has none.</summary>
    [StateKey]
    public const string RAFFLE_SHOW = "raffleShow",
        RAFFLE_DATA = "raffleData",
        CHECK_SHOW = "checkShow",
        CHECK_DATA = "checkData",
        REWARD_SHOW = "rewardShow",
        REWARD_DATA = "rewardData",
        REWARD_TIME = "rewardTime";

    [EventKey]
    public const string SHOW_SUMMARY = "activityShowSummary",
        SHOW_RAFFLE = "activityShowRaffle",
        SHOW_CHECK = "activityShowCheck",
        SHOW_REWARD = "activityShowReward";

    private const string OpenedKey = "SUMMARY_2025_OPENED";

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
