namespace project.core.component;

using Kiv;

// The keys that templates may bind to.
public sealed partial class GuideComponent
{
    public const string GUIDE = "引导";
    public const string REFRESH_BADGE = "refreshBadge";

    public const string GUIDE_NEXT = "guideNext";
    public const string GUIDE_PREV = "guidePrev";
    public const string GUIDE_CHANGE = "guideChange";
    public const string GUIDE_CLOSE = "guideClose";
    public const string GUIDE_CLICK = "guideClick";

    /// <summary>Ends the guide without the callback of its step, which might spend gold or begin a battle.</summary>
    public const string GUIDE_SKIP = "guideSkip";

    private const string BADGE = "badge";
    private const string TIP_SHOW = "tipShow";
    private const string DIALOGUE_SHOW = "dialogueShow";
    private const string TEACH_SHOW = "teachShow";
    private const string LIST = "list";
    private const string INDEX = "index";
    private const string TEXT_SHOW = "textShow";
    private const string ARROW_SHOW = "arrowShow";
    private const string LAST = "last";

    /// <summary>The item at the index, its number from 1, and the number of items.</summary>
    private const string ITEM = "item",
        NUMBER = "number",
        TOTAL = "total";

    private static readonly (string Key, string Label)[] EventKeys =
    [
        (GUIDE_NEXT, "下一个"),
        (GUIDE_PREV, "上一个"),
        (GUIDE_CHANGE, "变更"),
        (GUIDE_CLOSE, "关闭"),
        (GUIDE_CLICK, "点击"),
        (GUIDE_SKIP, "跳过"),
    ];

    private static readonly (string Key, string Label)[] DataKeys =
    [
        (TIP_SHOW, "引导提示显示"),
        (DIALOGUE_SHOW, "引导对白显示"),
        (TEACH_SHOW, "引导教学显示"),
        (INDEX, "引导索引"),
        (LIST, "引导列表"),
        (LAST, "引导结束"),
        (BADGE, "引导BADGE"),
        (TEXT_SHOW, "引导Text显示"),
        (ARROW_SHOW, "引导Arrow显示"),
        (ITEM, "当前引导项"),
        (NUMBER, "引导序号"),
        (TOTAL, "引导总数"),
    ];

    private static readonly (string Key, string Label)[] BadgeKeys =
    [
        ("guide", "教学"),
        ("task", "任务"),
        ("task-new", "新手任务"),
        ("task-daily", "每日任务"),
        ("achievement", "成就"),
        ("summary", "总结"),
        ("email", "邮件"),
        ("friend", "好友"),
        ("message", "消息"),
        ("select-card", "天赋"),
    ];

    public static void RegisterRefData()
    {
        RefData.AddRef("refreshKey", COMPONENT_KEY, "Guide组件");
        RefData.AddRef("refreshKey", REFRESH_BADGE, "刷新BADGE");
        foreach (var (key, label) in EventKeys)
            RefData.AddRef("eventKey", key, GUIDE, label);

        RefData.AddRef("dataKey", COMPONENT_KEY, "Guide组件");
        RefData.AddRefs(COMPONENT_KEY, DataKeys);
        RefData.AddRefs(BADGE, BadgeKeys);
        Define.AddRef("GuideInfo", "引导信息", GuideInfo.fields);
        Define.AddRef("GuideItem", "引导项", GuideItem.fields);
    }
}
