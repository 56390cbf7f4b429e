namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the editor's templates may use.
public sealed partial class CreatePage
{
    private static readonly (string Key, string Label)[] IconKeys =
    [
        ("Create/Landforms", "创建元素｜地貌"),
        ("Create/Terrains", "创建元素｜地形"),
        ("Create/Roads", "创建元素｜道路"),
        ("Create/Builds", "创建元素｜建筑"),
        ("Create/Elements", "创建元素｜元素"),
        ("Create/Decorations", "创建元素｜装饰"),
    ];

    private static readonly (string Key, string Label)[] EventKeys =
    [
        ("switchType", "切换类型"),
        ("switchCategory", "切换分类"),
        ("selectHandle", "选择操作"),
        ("selectElement", "选择元素"),
        ("out", "退出"),
        ("save", "保存"),
        ("check", "检查"),
        ("test", "测试"),
        ("upload", "上传"),
        ("saveImage", "保存图片"),
        ("saveOfficial", "保存离线"),
        ("testOfficial", "测试离线"),
        ("update", "更新数据"),
        ("next", "下一个"),
        ("prev", "上一个"),
        ("changeDetail", "修改详情"),
        ("changeAi", "修改电脑"),
        ("changePlayer", "修改玩家"),
        ("changeSetting", "修改设置"),
        ("changeSettingData", "修改设置数据"),
        ("changeMapConfig", "修改匹配规则"),
        ("changeCharacter", "修改角色"),
        ("changeType", "修改类型"),
        ("changeCard", "修改天赋"),
        ("changeInstall", "修改徽章"),
        ("changeUse", "修改道具"),
        ("selectPositionsHandle", "选择路径操作"),
        ("selectPositionHandle", "选择坐标操作"),
        ("selectTargetHandle", "选择目标操作"),
        ("oneClickBeautify", "一键美化"),
        ("changeEvent", "修改事件"),
        ("showMapEvents", "地图事件"),
    ];

    private static readonly (string Key, string Label)[] StateKeys =
    [
        ("type", "类型"),
        ("handleShow", "操作显示"),
        ("landformsList", "地貌列表"),
        ("landformsIndex", "地貌索引"),
        ("terrainsList", "地形列表"),
        ("terrainsIndex", "地形索引"),
        ("roadsList", "道路列表"),
        ("roadsIndex", "道路索引"),
        ("buildsList", "建筑列表"),
        ("buildsIndex", "建筑索引"),
        ("elementsList", "元素列表"),
        ("elementsIndex", "元素索引"),
        ("decorationsList", "装饰列表"),
        ("decorationsIndex", "装饰索引"),
        ("allowScroll", "允许滚动"),
        ("handle", "操作"),
        ("handleMoveShow", "移动操作"),
        ("handleSelectShow", "选择操作"),
        ("handleLinkShow", "连接操作"),
        ("handleBrushShow", "笔刷操作"),
        ("handleClearShow", "清除操作"),
        ("aiShow", "AI显示"),
        ("playerShow", "玩家显示"),
        ("settingShow", "设置显示"),
        ("typeShow", "类型显示"),
        ("detailShow", "详情显示"),
        ("selectPositionShow", "选择坐标显示"),
        ("selectPositionsShow", "选择路径显示"),
        ("selectPositionType", "选择路径类型"),
        ("selectTargetShow", "选择目标显示"),
        ("characterList", "角色列表"),
        ("characterShow", "角色显示"),
        ("characterIndex", "角色索引"),
        ("beautifying", "美化中"),
        ("cardShow", "天赋显示"),
        ("cardList", "天赋列表"),
        ("installShow", "徽章显示"),
        ("installList", "徽章列表"),
        ("useShow", "道具显示"),
        ("useList", "道具列表"),
        ("eventList", "事件列表"),
        ("eventIndex", "事件索引"),
        ("eventSelectTarget", "事件选择目标"),
        ("unsaved", "未保存"),
        ("problem", "检查发现的问题"),
        ("detailRows", "详情行"),
        ("ownerList", "归属列表"),
        ("teamList", "队伍列表"),
    ];

    /// <summary>What stands in an element's detail, a map's data and the rows of the choices.</summary>
    private static readonly (string Key, string Label)[] DetailKeys =
    [
        ("identity", "归属"),
        ("group", "队伍"),
        ("player", "玩家"),
        ("aiMode", "电脑水平"),
        ("difficulty", "电脑强化"),
        ("characterId", "角色"),
        ("health", "兵力"),
        ("addHealth", "每波增加"),
        ("intervalTime", "间隔"),
        ("delayTime", "延迟"),
        ("openSustainedTime", "开启时长"),
        ("openWaitTime", "关闭时长"),
        ("notControl", "不可操作"),
        ("notUpgradable", "不可升级"),
        ("notRecovery", "不恢复"),
        ("positions", "路径"),
        ("allPositions", "路径列表"),
        ("value", "选项值"),
        ("color", "选项颜色"),
        ("single", "单人"),
    ];

    public static void RegisterRefData()
    {
        Declare("iconKey", IconKeys);
        Declare("eventKey", EventKeys);
        Define.AddRef("dataKey", PAGE_KEY, "create页面");
        Declare(PAGE_KEY, StateKeys);
        Define.AddRef(PAGE_KEY, "characterInfo", "角色信息", UserCharacterInfo.fields);
        Define.AddRef(PAGE_KEY, "mapInfo", "地图信息", LocalMapInfo.fields);
        Define.AddRef(PAGE_KEY, "elementDetail", "元素详情", ElementDetail.fields);
        Define.AddRef(PAGE_KEY, "elementInfo", "元素信息", ElementInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(ElementInfo.UI_KEY, ElementInfo.UI_LABEL, ElementInfo.fields);
        Define.AddRef(ElementDetail.UI_KEY, ElementDetail.UI_LABEL, ElementDetail.fields);
        Declare(ElementDetail.UI_KEY, DetailKeys);
        Define.AddRef(LocalMapInfo.UI_KEY, LocalMapInfo.UI_LABEL, LocalMapInfo.fields);
        Define.AddRef(define.MapData.UI_KEY, define.MapData.UI_LABEL, define.MapData.fields);
        Define.AddRef(CharacterInfo.UI_KEY, CharacterInfo.UI_LABEL, CharacterInfo.fields);
        Define.AddRef(UserCharacterInfo.UI_KEY, UserCharacterInfo.UI_LABEL, UserCharacterInfo.fields);

        static void Declare(string type, (string Key, string Label)[] keys)
        {
            foreach (var (key, label) in keys)
                Define.AddRef(type, key, label);
        }
    }
}
