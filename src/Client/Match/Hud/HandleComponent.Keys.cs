namespace project.game.component;

using Kiv;
using project.core.define;
using project.game.define;

// The keys that the component shares with its layouts and with the device's store. docs/hud.md says what they hold.
public sealed partial class HandleComponent
{
    // Parts of the HUD that are bound again by themselves, since they change several times a second.
    private const string RefreshValue = "refreshValue";
    private const string RefreshBuild = "refreshBuild";
    private const string RefreshUnit = "refreshUnit";
    private const string RefreshEvent = "refreshEvent";
    private const string RefreshMenu = "refreshMenu";

    private const string StoredRatio = "HANDLE-USER-RATIO-VALUE";
    private const string StoredDeployTimer = "HANDLE-USER-DEPLOY-TIMER-VALUE";
    private const string StoredDeployNumber = "HANDLE-USER-DEPLOY-NUMBER-VALUE";
    private const string StoredDeployRetain = "HANDLE-USER-DEPLOY-RETAIN-VALUE";
    private const string StoredDeployMode = "HANDLE-USER-DEPLOY-HANDLE";
    private const string StoredMultiple = "HANDLE-USER-MULTIPLE";
    private const string StoredContinuous = "HANDLE-USER-CONTINUOUS";
    private const string StoredTableMode = "HANDLE-USER-TABLE-MODE";
    private const string StoredMiniMap = "SHOW-USER-MINI-MAP";

    private const string Self = "selfInfo";
    private const string CardOffer = "refreshCardInfo";
    private const string ShopOffer = "refreshShopInfo";
    private const string AllowScroll = "allowScroll";
    private const string AutoShow = "autoShow";
    private const string AutoType = "autoType";
    private const string AutoValue = "autoValue";
    private const string BuildList = "buildList";
    private const string BuildSelectAny = "buildSelectAny";
    private const string BuildSelectList = "buildSelectList";
    private const string BuildSelectShow = "buildSelectShow";
    private const string ChangeMessageExpList = "changeMessageExpList";
    private const string ChangeMessageGoldList = "changeMessageGoldList";
    private const string ChangeMessageScoreList = "changeMessageScoreList";
    private const string ChangeModeShow = "changeModeShow";
    private const string ChooseIndex = "chooseIndex";
    private const string CommandList = "commandList";
    internal const string DeployHandleModel = "deployHandleModel";
    internal const string DeployNumberValue = "deployNumberValue";
    internal const string DeployRetainValue = "deployRetainValue";
    private const string DeployShow = "deployShow";
    internal const string DeployTimerValue = "deployTimerValue";
    private const string EmptyInstallList = "emptyInstallList";
    private const string EnumyMenuShow = "enumyMenuShow";
    private const string EventMessageList = "eventMessageList";
    private const string FormationKey = "formationKey";
    private const string HandleModelContinuous = "handleModelContinuous";
    private const string HandleModelMultiple = "handleModelMultiple";
    private const string HeroSelectList = "heroSelectList";
    private const string HeroSelectShow = "heroSelectShow";
    private const string InstallBuyLevel = "installBuyLevel";
    private const string InstallBuyList = "installBuyList";
    private const string InstallBuyShow = "installBuyShow";
    private const string LargestRoom = "largestRoom";
    private const string LevelUpShow = "levelUpShow";
    private const string MaxShow = "maxShow";
    private const string MenuBuild = "menuBuild";
    private const string MenuDesc = "menuDesc";
    private const string MenuName = "menuName";
    private const string MenuNumber = "menuNumber";
    private const string MenuOrderIdle = "menuOrderIdle";
    private const string MenuTool = "menuTool";
    private const string MiniMapScale = "miniMapScale";
    private const string MiniMapShow = "miniMapShow";
    private const string ModeActionType = "modeActionType";
    private const string OrderDrag = "orderDrag";
    private const string OrderIdle = "orderIdle";
    private const string PartentMenuShow = "partentMenuShow";
    private const string PowerShow = "powerShow";
    private const string RatioValue = "ratioValue";
    private const string RepairShow = "repairShow";
    private const string SelectBuildHandleConfirm = "selectBuildHandleConfirm";
    private const string SelectBuildHandleType = "selectBuildHandleType";
    private const string SelectCardNumber = "selectCardNumber";
    private const string SelectCardSimpleShow = "selectCardSimpleShow";
    private const string SelectItemList = "selectItemList";
    private const string SelectTarget = "selectTarget";
    private const string SelfMenuShow = "selfMenuShow";
    private const string ShopShow = "shopShow";
    private const string ShowMode = "showMode";
    private const string ShowType = "showType";
    private const string SkillList = "skillList";
    private const string TableMode = "tableMode";
    private const string UnitList = "unitList";
    private const string UseList = "useList";

    public static void RegisterRefData()
    {
        (string Key, string Label)[] refreshKeys =
        [
            (COMPONENT_KEY, "Handle组件"),
            (RefreshValue, "刷新值"),
            (RefreshBuild, "刷新建筑"),
            (RefreshUnit, "刷新部队"),
            (RefreshEvent, "刷新事件"),
            (RefreshMenu, "刷新菜单"),
        ];
        (string Key, string Label)[] eventKeys =
        [
            ("menuAction", "点击菜单"),
            ("skillDrag", "拖动技能"),
            ("commandDrag", "拖动指令"),
            ("showCard", "显示卡牌"),
            ("showSort", "显示排行"),
            ("showSelectCard", "显示选择卡牌"),
            ("coolTimeOut", "冷却"),
            ("selectRatio", "选择比例"),
            ("selectDeployTimer", "选择定时"),
            ("selectDeployNumber", "选择定量"),
            ("selectDeployRetain", "选择保量"),
            ("selectDeployHandle", "选择部署方式"),
            ("chooseHandleModel", "选择操作方式"),
            ("allMove", "集结"),
            ("deploy", "部署"),
            ("touchHandle", "触摸"),
            ("changeMode", "模式切换"),
            ("showChangeMode", "显示模式"),
            ("tableMode", "沙盘模式切换"),
            ("miniMapHandle", "小地图操作"),
            ("tableDragHandle", "沙盘操作"),
            ("changeShowType", "切换显示操作"),
            ("itemHandle", "道具操作"),
            ("modeActionHandle", "功能模块操作"),
            ("buildActionHandle", "建筑模块操作"),
            ("unitActionHandle", "部队模块操作"),
            ("autoHandle", "自动操作"),
            ("showCardInfo", "显示天赋"),
            ("showInstallInfo", "显示徽章"),
            ("showUseInfo", "显示道具"),
            ("buyInstall", "徽章购买"),
            ("formationHandle", "编组操作"),
            ("selectBuildHandle", "选择建筑操作"),
            ("levelUpHandle", "升级操作"),
            ("heroSelectHandle", "英雄选择操作"),
            ("buildSelectHandle", "建筑选择操作"),
            ("machineSelectHandle", "机器选择操作"),
        ];
        (string Key, string Label)[] stateKeys =
        [
            ("selfMenuShow", "己方菜单"),
            ("partentMenuShow", "友方菜单"),
            ("enumyMenuShow", "敌方菜单"),
            ("miniMapShow", "小地图显示"),
            ("scoreShow", "分数显示"),
            ("deployShow", "部署显示"),
            ("powerShow", "强化显示"),
            ("repairShow", "维修显示"),
            ("allShow", "全军出击显示"),
            ("siegeShow", "投石车显示"),
            ("aerialShow", "战船显示"),
            ("blockadeShow", "飞艇显示"),
            ("shopShow", "商店显示"),
            ("powerKey", "强化Key"),
            ("menuNumber", "菜单消耗"),
            ("menuName", "菜单名称"),
            ("menuDesc", "菜单描述"),
            ("maxShow", "已强化"),
            ("menuValue", "建筑数值"),
            ("menuBuild", "菜单建筑"),
            ("menuBuild.powerNumber", "强化消耗"),
            ("menuBuild.powerName", "强化名称"),
            ("menuBuild.powerDesc", "强化描述"),
            ("menuBuild.notUpgradable", "不可升级"),
            ("menuBuild.isSelf", "己方"),
            ("allMoveShow", "集结显示"),
            ("allMoveCoolTime", "集结冷却"),
            ("allMoveCoolTimeEnd", "集结冷却结束"),
            ("ratioShow", "比例显示"),
            ("ratioValue", "比例"),
            ("handleShow", "操作显示"),
            ("orderDrag", "正在派兵"),
            ("orderIdle", "自动派兵无法出兵"),
            ("menuOrderIdle", "菜单建筑无法出兵"),
            ("largestRoom", "最大建筑容量"),
            ("menuBuild.room", "建筑容量"),
            ("deployTimerShow", "定时显示"),
            ("deployTimerValue", "定时值"),
            ("deployNumberShow", "定量显示"),
            ("deployNumberValue", "定量值"),
            ("deployRetainShow", "保量显示"),
            ("deployRetainValue", "保量值"),
            ("deployHandleModel", "部署方式"),
            ("deployHandleShow", "部署方式显示"),
            ("levelUpShow", "升级显示"),
            ("skillList", "技能列表"),
            ("commandList", "指令列表"),
            ("selectCardList", "已选天赋"),
            ("selectItemList", "道具栏"),
            ("selectItemList.held", "有道具"),
            ("emptyInstallList", "徽章栏"),
            ("buildList", "建筑列表"),
            ("unitList", "英雄列表"),
            ("chooseIndex", "选中序号"),
            ("selectCardNumber", "待选天赋数"),
            ("selectCardSimpleShow", "选择天赋显示"),
            ("autoShow", "自动显示"),
            ("autoType", "自动类型"),
            ("autoValue", "自动值"),
            ("touchThresholdList", "触摸阈值"),
            ("changeMessageScoreList", "分数变更"),
            ("changeMessageExpList", "经验变更"),
            ("changeMessageGoldList", "金币变更"),
            ("eventMessageList", "事件消息"),
            ("miniMapScale", "小地图缩放"),
            ("showMode", "视图"),
            ("showType", "配色"),
            ("changeModeShow", "视图选项显示"),
            ("tableMode", "沙盘模式"),
            ("handleModelMultiple", "多选"),
            ("handleModelContinuous", "路径"),
            ("modeActionType", "功能模块"),
            ("selectTarget", "有目标"),
            ("cardShow", "天赋显示"),
            ("cardList", "天赋列表"),
            ("installShow", "徽章显示"),
            ("useShow", "道具显示"),
            ("installList", "徽章列表"),
            ("useList", "道具列表"),
            ("installBuyShow", "徽章购买显示"),
            ("installBuyList", "徽章购买列表"),
            ("installBuyLevel", "徽章等级"),
            ("formationKey", "编组"),
            ("selectBuildHandleType", "长按类型"),
            ("selectBuildHandleTime", "长按结束时间"),
            ("selectBuildHandleConfirm", "长按完成"),
            ("allowScroll", "允许滚动"),
            ("heroSelectShow", "招募显示"),
            ("heroSelectList", "招募列表"),
            ("buildSelectShow", "器械选择显示"),
            ("buildSelectAny", "已选器械"),
            ("buildSelectList", "器械列表"),
            ("matchRules", "规则"),
            ("selfInfo.machineTypeMap.Siege", "投石车"),
            ("selfInfo.machineTypeMap.Aerial", "战船"),
            ("selfInfo.machineTypeMap.Blockade", "飞艇"),
        ];
        foreach (var (refreshKey, label) in refreshKeys)
            Define.AddRef("refreshKey", refreshKey, label);
        foreach (var (eventKey, label) in eventKeys)
            Define.AddRef("eventKey", eventKey, label);

        Define.AddRef("dataKey", COMPONENT_KEY, "Handle组件");
        foreach (var (stateKey, label) in stateKeys)
            Define.AddRef(COMPONENT_KEY, stateKey, label);
        foreach (var kind in Upgrades.Keys)
        {
            Define.AddRef(COMPONENT_KEY, ShowKeyOf(kind), "建筑显示");
            Define.AddRef(COMPONENT_KEY, $"{MenuNumber}.{kind}", "建筑消耗");
        }
        Define.AddRef(COMPONENT_KEY, $"{MenuNumber}.gate", "维修消耗");
        Define.AddRef(COMPONENT_KEY, HeroSelectList, RecruitInfo.UI_LABEL, RecruitInfo.fields);
        Define.AddRef(COMPONENT_KEY, Self, SelfInfo.UI_LABEL, SelfInfo.fields);
        Define.AddRef(COMPONENT_KEY, CardOffer, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(COMPONENT_KEY, ShopOffer, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
        Define.AddRef(COMPONENT_KEY, MenuTool, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(BuffInfo.UI_KEY, BuffInfo.UI_LABEL, BuffInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(CardLevelInfo.UI_KEY, CardLevelInfo.UI_LABEL, CardLevelInfo.fields);
        Define.AddRef(SortInfo.UI_KEY, SortInfo.UI_LABEL, SortInfo.fields);
        Define.AddRef(DirectInfo.UI_KEY, DirectInfo.UI_LABEL, DirectInfo.fields);
        Define.AddRef(ItemInfo.UI_KEY, ItemInfo.UI_LABEL, ItemInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(ShopItemInfo.UI_KEY, ShopItemInfo.UI_LABEL, ShopItemInfo.fields);
        Define.AddRef(MachineInfo.UI_KEY, MachineInfo.UI_LABEL, MachineInfo.fields);
        Define.AddRef(ChangeMessageInfo.UI_KEY, ChangeMessageInfo.UI_LABEL, ChangeMessageInfo.fields);
        Define.AddRef(EventMessageInfo.UI_KEY, EventMessageInfo.UI_LABEL, EventMessageInfo.fields);
        Define.AddRef(BuildInfoSimple.UI_KEY, BuildInfoSimple.UI_LABEL, BuildInfoSimple.fields);
        Define.AddRef(UnitInfoSimple.UI_KEY, UnitInfoSimple.UI_LABEL, UnitInfoSimple.fields);
        Define.AddRef(RefreshCardInfo.UI_KEY, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(RefreshShopInfo.UI_KEY, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
    }
}
