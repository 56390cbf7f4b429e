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
    public const string SUMMARY_SHOW = "summaryShow";
    public const string SUMMARY_DATA = "summaryData";

    /// <summary>The summary is offered and was never opened on this device.</summary>
    public const string SUMMARY_NEW = "summaryNew";
    public const string SHOW_SUMMARY = "activityShowSummary";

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
        RefData.AddRef("refreshKey", COMPONENT_KEY, "Activity组件");
        RefData.AddRef("dataKey", COMPONENT_KEY, "Activity组件");
        RefData.AddRef(COMPONENT_KEY, "raffleShow", "抽奖显示");
        RefData.AddRef(COMPONENT_KEY, "checkShow", "签到显示");
        RefData.AddRef(COMPONENT_KEY, "rewardShow", "奖励显示");
        RefData.AddRef(COMPONENT_KEY, SUMMARY_SHOW, "总结显示");
        RefData.AddRef(COMPONENT_KEY, "raffleData", "抽奖数据");
        RefData.AddRef(COMPONENT_KEY, "checkData", "签到数据");
        RefData.AddRef(COMPONENT_KEY, "rewardData", "奖励数据");
        RefData.AddRef(COMPONENT_KEY, SUMMARY_DATA, "总结数据");
        RefData.AddRef(COMPONENT_KEY, SUMMARY_NEW, "总结未读");
        RefData.AddRef(COMPONENT_KEY, "rewardTime", "奖励刷新时间");
        RefData.AddRef("eventKey", "activityShowRaffle", "活动", "显示抽奖");
        RefData.AddRef("eventKey", "activityShowCheck", "活动", "显示签到");
        RefData.AddRef("eventKey", "activityShowReward", "活动", "显示奖励");
        RefData.AddRef("eventKey", SHOW_SUMMARY, "活动", "显示总结");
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
