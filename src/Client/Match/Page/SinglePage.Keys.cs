namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the battle's templates may use; the build checks them.
public sealed partial class SinglePage
{
    private static readonly (string Key, string Label)[] EventKeys =
    [
        ("leave", "离开"),
        ("out", "退出"),
        ("deadOut", "死亡退出"),
        ("next", "下一关"),
        ("stop", "暂停"),
        ("restart", "重新开始"),
        ("normal", "正常"),
        ("fast", "加速"),
        ("slow", "减速"),
        ("jump", "跳过"),
        ("like", "点赞"),
        ("collect", "收藏"),
        ("playRecord", "回放"),
        ("timeOut", "倒计时"),
        ("bossTimeOut", "Boss倒计时"),
        ("teachHandle", "教学"),
        ("resultShare", "结算分享"),
        ("fastEnd", "快速结束"),
        ("giveUp", "放弃"),
        ("showBattleLog", "日志"),
        ("chatHandle", "聊天"),
        ("showEvent", "显示事件"),
    ];

    private static readonly (string Key, string Label)[] DataKeys =
    [
        ("main", "Main"),
        ("die", "死亡"),
        ("end", "End"),
        ("online", "Online"),
        ("master", "Master"),
        ("room", "房间"),
        ("win", "胜利"),
        ("fail", "失败"),
        ("total", "总积分"),
        ("finish", "完成"),
        ("lingering", "完成后停留"),
        ("success", "成功"),
        ("settlement", "结算"),
        ("statusShow", "状态显示"),
        ("viewShow", "视野显示"),
        ("infinite", "无限兵力"),
        ("openUse", "打开道具"),
        ("openInstall", "打开徽章"),
        ("allowFastEnd", "快速结算"),
        ("speed", "速度"),
        ("jumpShow", "跳过显示"),
        ("stopShow", "暂停显示"),
        ("resultShow", "结果显示"),
        ("mapTip", "地图提示"),
        ("goalShow", "目标显示"),
        ("startGame", "开始游戏"),
        ("startTime", "开始时间"),
        ("waitTime", "等待倒计时"),
        ("bossTime", "Boss倒计时"),
        ("bossShow", "Boss显示"),
        ("bossTextShow", "Boss文字显示"),
        ("mapType", "地图类型"),
        ("cardList", "天赋列表"),
        ("roomInfo", "房间信息"),
        ("timerMode", "计时模式"),
        ("countDown", "倒计时"),
        ("timeLimit", "限时"),
        ("lastMinute", "最后一分钟"),
        ("timeIsUp", "时间已到"),
        ("showRecord", "显示录像"),
        ("showChat", "显示聊天"),
        ("showEvent", "显示事件"),
        ("showBottom", "显示底部"),
        ("hasNext", "有下一关"),
        ("result.valueText", "成绩文字"),
        ("result.recordText", "记录文字"),
    ];

    public static void RegisterRefData()
    {
        RefData.AddRefs("eventKey", EventKeys);
        Define.AddRef("dataKey", PAGE_KEY, "single页面");
        RefData.AddRefs(PAGE_KEY, DataKeys);
        Define.AddRef(PAGE_KEY, "mapConfig", "地图配置", MapConfigData.fields);
        Define.AddRef(PAGE_KEY, "mapInfo", "地图信息", MapBaseInfo.fields);
        Define.AddRef(PAGE_KEY, "mapInfo", "章节地图信息", MapSingleInfo.fields);
        Define.AddRef(PAGE_KEY, "selfSettlementInfo", "自己结算信息", MapPlayerInfo.fields);
        Define.AddRef(PAGE_KEY, "settlementInfo", "结算信息", MapData.fields);
        Define.AddRef(PAGE_KEY, "result", "结果", MapEndInfo.fields);
        Define.AddRef(MapStepInfo.UI_KEY, MapStepInfo.UI_LABEL, MapStepInfo.fields);
        Define.AddRef(ShowDataInfo.UI_KEY, ShowDataInfo.UI_LABEL, ShowDataInfo.fields);
    }
}
