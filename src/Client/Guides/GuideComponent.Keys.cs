namespace project.core.component;

using Kiv;

// The keys that templates may bind to.
public sealed partial class GuideComponent
{
    public const string GUIDE = "引导";
    public const string REFRESH_BADGE = "refreshBadge";

    [EventKey]
    public const string GUIDE_NEXT = "guideNext",
        GUIDE_PREV = "guidePrev",
        GUIDE_CHANGE = "guideChange",
        GUIDE_CLOSE = "guideClose",
        GUIDE_CLICK = "guideClick";

    /// <summary>Ends the guide without the callback of its step, which might spend gold or begin a battle.</summary>
    [EventKey]
    public const string GUIDE_SKIP = "guideSkip";

    [StateKey]
    private const string BADGE = "badge",
        TIP_SHOW = "tipShow",
        DIALOGUE_SHOW = "dialogueShow",
        TEACH_SHOW = "teachShow",
        LIST = "list",
        INDEX = "index",
        TEXT_SHOW = "textShow",
        ARROW_SHOW = "arrowShow",
        SPENDS = "spends",
        LAST = "last";

    /// <summary>The item at the index, its number from 1, and the number of items.</summary>
    [StateKey]
    private const string ITEM = "item",
        NUMBER = "number",
        TOTAL = "total";

    /// <summary>In a battle: the enemy would fall to an all-out attack, and the player has never used one.</summary>
    [StateKey]
    public const string FAR_AHEAD = "farAhead";

    /// <summary>What badges count.</summary>
    private static readonly string[] Badges =
    [
        "guide",
        "task",
        "task-new",
        "task-daily",
        "achievement",
        "summary",
        "email",
        "friend",
        "message",
        "select-card",
    ];

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(GuideComponent), COMPONENT_KEY);
        RefData.AddRef("refreshKey", REFRESH_BADGE, "");
        foreach (var badge in Badges)
            RefData.AddRef(BADGE, badge, "");
        Define.AddRef("GuideInfo", "引导信息", GuideInfo.fields);
        Define.AddRef("GuideItem", "引导项", GuideItem.fields);
    }
}
