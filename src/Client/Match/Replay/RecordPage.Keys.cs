namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the replay's templates may use; the build checks them.
public sealed partial class RecordPage
{
    private static readonly (string Key, string Label)[] EventKeys =
    [
        ("out", "离开"),
        ("play", "开始"),
        ("stop", "暂停"),
        ("restart", "重启"),
        ("changeSpeed", "修改速度"),
        ("switchPlayer", "切换玩家"),
        ("changeTime", "修改时间"),
    ];

    private static readonly (string Key, string Label)[] DataKeys =
    [
        ("playing", "运行中"),
        ("end", "结束"),
        ("playerList", "玩家列表"),
        ("playerIndex", "当前玩家索引"),
        ("speed", "速度"),
        ("speedText", "速度文字"),
        ("totalTime", "总时长"),
        ("time", "当前时间"),
        ("timeValue", "当前时间值"),
        ("record", "录像"),
        ("record.mapName", "地图名称"),
        ("record.result", "结果"),
    ];

    public static void RegisterRefData()
    {
        RefData.AddRefs("eventKey", EventKeys);
        Define.AddRef("dataKey", PAGE_KEY, "record页面");
        RefData.AddRefs(PAGE_KEY, DataKeys);
        Define.AddRef(MapPlayerInfo.UI_KEY, MapPlayerInfo.UI_LABEL, MapPlayerInfo.fields);
        Define.AddRef(MapPlayerInfo.UI_KEY, "color", "颜色");
    }
}
