namespace project.game.component;

using Kiv;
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
    private const string BuildSelectList = "buildSelectList";
    private const string BuildSelectShow = "buildSelectShow";
    private const string ChangeMessageExpList = "changeMessageExpList";
    private const string ChangeMessageGoldList = "changeMessageGoldList";
    private const string ChangeMessageScoreList = "changeMessageScoreList";
    private const string ChangeModeShow = "changeModeShow";
    private const string ChooseIndex = "chooseIndex";
    private const string CommandList = "commandList";
    private const string DeployHandleModel = "deployHandleModel";
    private const string DeployNumberValue = "deployNumberValue";
    private const string DeployRetainValue = "deployRetainValue";
    private const string DeployShow = "deployShow";
    private const string DeployTimerValue = "deployTimerValue";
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
    private const string LevelUpShow = "levelUpShow";
    private const string MaxShow = "maxShow";
    private const string MenuBuild = "menuBuild";
    private const string MenuDesc = "menuDesc";
    private const string MenuName = "menuName";
    private const string MenuNumber = "menuNumber";
    private const string MenuTool = "menuTool";
    private const string MiniMapScale = "miniMapScale";
    private const string MiniMapShow = "miniMapShow";
    private const string ModeActionType = "modeActionType";
    private const string OrderDrag = "orderDrag";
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

    private static void RegisterRefData()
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
        foreach (var (refreshKey, label) in refreshKeys)
            Define.AddRef("refreshKey", refreshKey, label);
        foreach (var (eventKey, label) in eventKeys)
            Define.AddRef("eventKey", eventKey, label);

        Define.AddRef("dataKey", COMPONENT_KEY, "Handle组件");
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
