/*
 * Gathers the strings by which the HUD's handlers, its state and its saved choices find each
 * other, and registers them with labels in RegisterRefData. Keys holds the names open to
 * templates, split by attribute into actions and state, while the Refresh and Stored constants
 * stay private to the component. A choice passes through several of them: a click under
 * Keys.SelectRatio ends in state[Keys.RatioValue] and is saved under StoredRatio. Registration
 * needs no HUD instance, but it reads OrderValues and with it the standing-order settings.
 * Changing a string here means changing whatever names it outside the C# code as well.
 */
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
    /// <summary>
    /// OfferActions binds this part again after it has rebuilt the actions of a hero's row, so a
    /// new status and its button appear together.
    /// </summary>
    private const string RefreshUnit = "refreshUnit";
    private const string RefreshEvent = "refreshEvent";
    private const string RefreshMenu = "refreshMenu";

    /// <summary>
    /// Holds the share as a fraction, not the option's text: ChooseRatio turns "25" into 0.25
    /// before it saves.
    /// </summary>
    private const string StoredRatio = "HANDLE-USER-RATIO-VALUE";
    /// <summary>
    /// The three order values are saved as the amounts themselves, not as positions in the order
    /// bar. StoredOrderValue therefore has to translate an amount that the settings no longer
    /// offer. Under a changed key the old amount would not be found and the default would be used.
    /// </summary>
    private const string StoredDeployTimer = "HANDLE-USER-DEPLOY-TIMER-VALUE";
    private const string StoredDeployNumber = "HANDLE-USER-DEPLOY-NUMBER-VALUE";
    private const string StoredDeployRetain = "HANDLE-USER-DEPLOY-RETAIN-VALUE";
    /// <summary>
    /// Holds the mode's name as ChooseDeployMode received it, the same string that SetDeployMode
    /// compares with Timer, Number and Retain.
    /// </summary>
    private const string StoredDeployMode = "HANDLE-USER-DEPLOY-HANDLE";
    private const string StoredMultiple = "HANDLE-USER-MULTIPLE";
    private const string StoredContinuous = "HANDLE-USER-CONTINUOUS";
    private const string StoredTableMode = "HANDLE-USER-TABLE-MODE";
    private const string StoredMiniMap = "SHOW-USER-MINI-MAP";

    /// <summary>What the building's menu shows of an upgrade.</summary>
    private static readonly (string Key, string Label)[] UpgradeRow =
    [
        ("key", "建筑"),
        ("name", "名称"),
        ("desc", "描述"),
        ("isConversion", "改建"),
        ("price", "价格"),
        ("action", "操作"),
        ("isShort", "兵力不足"),
    ];

    /// <summary>
    /// Can run before any HUD exists, since it touches static members alone. It does need the
    /// StandingOrderSettings asset to be loadable, because the names of the order choices are built
    /// from OrderValues.
    /// </summary>
    public static void RegisterRefData()
    {
        // Passes the nested type itself, so no second list of its constants has to be kept in step
        // here.
        PageKeys.Declare(typeof(Keys), COMPONENT_KEY);
        // The parts are listed by hand, so a new Refresh constant is not declared until it is
        // added to this array. Their label is left empty.
        foreach (var part in (string[])[RefreshValue, RefreshBuild, RefreshUnit, RefreshEvent, RefreshMenu])
            RefData.AddRef("refreshKey", part, "");
        // The fields of an upgrade are declared under the fixed name MenuUpgrade, not under the
        // component's key, because they belong to a row and not to the HUD's state as a whole.
        foreach (var (key, label) in UpgradeRow)
            Define.AddRef("MenuUpgrade", key, label);
        // Yields the path menuNumber.gate, a value one level below the MenuNumber entry.
        Define.AddRef(COMPONENT_KEY, $"{Keys.MenuNumber}.gate", "维修消耗");
        // The names are a mode followed by a number counted from 1, so a mode with four values
        // gives four paths below orderChoices, ending in 1 to 4. The values themselves are
        // dropped. More values in the settings mean more declared names, without a change here.
        foreach (var choice in DescribeOrderChoices().Keys)
            Define.AddRef(COMPONENT_KEY, $"{Keys.OrderChoices}.{choice}", "自动派兵选项");
        // Five entries of the HUD's state get the field table of the class that describes their
        // content. Recruit, for instance, takes a row of HeroSelectList and reads RecruitInfo.Id
        // from it, so the table and the entry must keep matching.
        Define.AddRef(COMPONENT_KEY, Keys.HeroSelectList, RecruitInfo.UI_LABEL, RecruitInfo.fields);
        Define.AddRef(COMPONENT_KEY, Keys.SelfInfo, SelfInfo.UI_LABEL, SelfInfo.fields);
        Define.AddRef(COMPONENT_KEY, Keys.RefreshCardInfo, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(COMPONENT_KEY, Keys.RefreshShopInfo, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
        Define.AddRef(COMPONENT_KEY, Keys.MenuTool, ToolInfo.UI_LABEL, ToolInfo.fields);
        // The rest are registered under the info class's own UI_KEY, independent of a place in the
        // state. ToolInfo, RefreshCardInfo and RefreshShopInfo are therefore declared twice, here
        // and under the component's key.
        Define.AddRef(BuffInfo.UI_KEY, BuffInfo.UI_LABEL, BuffInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(CardLevelInfo.UI_KEY, CardLevelInfo.UI_LABEL, CardLevelInfo.fields);
        Define.AddRef(SortInfo.UI_KEY, SortInfo.UI_LABEL, SortInfo.fields);
        Define.AddRef(DirectInfo.UI_KEY, DirectInfo.UI_LABEL, DirectInfo.fields);
        Define.AddRef(ItemInfo.UI_KEY, ItemInfo.UI_LABEL, ItemInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(ShopItemInfo.UI_KEY, ShopItemInfo.UI_LABEL, ShopItemInfo.fields);
        // Describes the object in the Extend field of a workshop's row, where the machine panel
        // reads the targeting rule and the time of completion.
        Define.AddRef(MachineInfo.UI_KEY, MachineInfo.UI_LABEL, MachineInfo.fields);
        Define.AddRef(ChangeMessageInfo.UI_KEY, ChangeMessageInfo.UI_LABEL, ChangeMessageInfo.fields);
        Define.AddRef(EventMessageInfo.UI_KEY, EventMessageInfo.UI_LABEL, EventMessageInfo.fields);
        // The rows of BuildSelectList use these fields. RefreshMachine passes the same table to
        // Define.Refresh, so a change to it reaches both the templates and the rows.
        Define.AddRef(BuildInfoSimple.UI_KEY, BuildInfoSimple.UI_LABEL, BuildInfoSimple.fields);
        // UpdateRow is given this table too when a unit report comes in, so it governs the hero
        // rows as well as what is declared.
        Define.AddRef(UnitInfoSimple.UI_KEY, UnitInfoSimple.UI_LABEL, UnitInfoSimple.fields);
        Define.AddRef(RefreshCardInfo.UI_KEY, RefreshCardInfo.UI_LABEL, RefreshCardInfo.fields);
        Define.AddRef(RefreshShopInfo.UI_KEY, RefreshShopInfo.UI_LABEL, RefreshShopInfo.fields);
    }

    /// <summary>The names under which the templates raise actions and read the HUD's state.</summary>
    internal static class Keys
    {
        /// <summary>
        /// One attribute covers the whole declaration, so a constant added to this list becomes an
        /// event key without further marking. The handlers are bound under these names in the Init
        /// methods, and a template that raises an action under a different string does not reach
        /// them. What comes with the action depends on the handler: SelectRatio brings an option
        /// such as "25", UnitActionHandle a row index, an action's name or both.
        /// </summary>
        [EventKey]
        public const string MenuAction = "menuAction",
            SkillDrag = "skillDrag",
            CommandDrag = "commandDrag",
            ShowSelectCard = "showSelectCard",
            CoolTimeOut = "coolTimeOut",
            SelectRatio = "selectRatio",
            SelectDeployTimer = "selectDeployTimer",
            SelectDeployNumber = "selectDeployNumber",
            SelectDeployRetain = "selectDeployRetain",
            SelectDeployHandle = "selectDeployHandle",
            ChooseHandleModel = "chooseHandleModel",
            AllMove = "allMove",
            Deploy = "deploy",
            ChangeMode = "changeMode",
            ShowChangeMode = "showChangeMode",
            MiniMapHandle = "miniMapHandle",
            TableDragHandle = "tableDragHandle",
            ChangeShowType = "changeShowType",
            ItemHandle = "itemHandle",
            ModeActionHandle = "modeActionHandle",
            BuildActionHandle = "buildActionHandle",
            UnitActionHandle = "unitActionHandle",
            AutoHandle = "autoHandle",
            ShowCardInfo = "showCardInfo",
            ShowInstallInfo = "showInstallInfo",
            ShowUseInfo = "showUseInfo",
            BuyInstall = "buyInstall",
            FormationHandle = "formationHandle",
            SelectBuildHandle = "selectBuildHandle",
            LevelUpHandle = "levelUpHandle",
            HeroSelectHandle = "heroSelectHandle",
            BuildSelectHandle = "buildSelectHandle",
            MachineSelectHandle = "machineSelectHandle";

        /// <summary>
        /// Names for indexing state, again marked by a single attribute. Some entries depend on one
        /// another and are changed together: OrderIdle goes with LargestRoom, and
        /// SelectBuildHandleType with its Time and Confirm. BeginHold, for one, assigns the others
        /// directly and passes the last to Set, so the hold is complete by the time its type is
        /// published. Writing such an entry alone can leave the group inconsistent.
        /// </summary>
        [StateKey]
        public const string SelfMenuShow = "selfMenuShow",
            PartentMenuShow = "partentMenuShow",
            EnumyMenuShow = "enumyMenuShow",
            MiniMapShow = "miniMapShow",
            ScoreShow = "scoreShow",
            DeployShow = "deployShow",
            PowerShow = "powerShow",
            RepairShow = "repairShow",
            AllShow = "allShow",
            SiegeShow = "siegeShow",
            AerialShow = "aerialShow",
            BlockadeShow = "blockadeShow",
            ShopShow = "shopShow",
            PowerKey = "powerKey",
            MenuNumber = "menuNumber",
            MenuUpgrades = "menuUpgrades",
            MenuName = "menuName",
            MenuDesc = "menuDesc",
            MaxShow = "maxShow",
            MenuValue = "menuValue",
            MenuBuild = "menuBuild",
            AllMoveShow = "allMoveShow",
            AllMoveCoolTime = "allMoveCoolTime",
            AllMoveCoolTimeEnd = "allMoveCoolTimeEnd",
            RatioShow = "ratioShow",
            RatioValue = "ratioValue",
            HandleShow = "handleShow",
            OrderDrag = "orderDrag",
            OrderIdle = "orderIdle",
            MenuOrderIdle = "menuOrderIdle",
            LargestRoom = "largestRoom",
            DeployTimerShow = "deployTimerShow",
            DeployTimerValue = "deployTimerValue",
            DeployNumberShow = "deployNumberShow",
            DeployNumberValue = "deployNumberValue",
            DeployRetainShow = "deployRetainShow",
            DeployRetainValue = "deployRetainValue",
            OrderChoices = "orderChoices",
            DeployHandleModel = "deployHandleModel",
            DeployHandleShow = "deployHandleShow",
            LevelUpShow = "levelUpShow",
            SkillList = "skillList",
            CommandList = "commandList",
            SelectCardList = "selectCardList",
            SelectItemList = "selectItemList",
            EmptyInstallList = "emptyInstallList",
            BuildList = "buildList",
            UnitList = "unitList",
            HeroHasMarched = "heroHasMarched",
            FallenHeroes = "fallenHeroes",
            DraggedHero = "draggedHero",
            ChooseIndex = "chooseIndex",
            SelectCardNumber = "selectCardNumber",
            SelectCardSimpleShow = "selectCardSimpleShow",
            AutoShow = "autoShow",
            AutoType = "autoType",
            AutoValue = "autoValue",
            TouchThresholdList = "touchThresholdList",
            ChangeMessageScoreList = "changeMessageScoreList",
            ChangeMessageExpList = "changeMessageExpList",
            ChangeMessageGoldList = "changeMessageGoldList",
            EventMessageList = "eventMessageList",
            MiniMapScale = "miniMapScale",
            ShowMode = "showMode",
            ShowType = "showType",
            ChangeModeShow = "changeModeShow",
            HandleModelMultiple = "handleModelMultiple",
            HandleModelContinuous = "handleModelContinuous",
            GatherNote = "gatherNote",
            ModeActionType = "modeActionType",
            SelectTarget = "selectTarget",
            CardShow = "cardShow",
            CardList = "cardList",
            InstallShow = "installShow",
            UseShow = "useShow",
            InstallList = "installList",
            UseList = "useList",
            InstallBuyShow = "installBuyShow",
            InstallBuyList = "installBuyList",
            InstallBuyLevel = "installBuyLevel",
            FormationKey = "formationKey",
            HasGrouped = "hasGrouped",
            SelectBuildHandleType = "selectBuildHandleType",
            SelectBuildHandleTime = "selectBuildHandleTime",
            SelectBuildHandleConfirm = "selectBuildHandleConfirm",
            AllowScroll = "allowScroll",
            HeroSelectShow = "heroSelectShow",
            HeroSelectList = "heroSelectList",
            BuildSelectShow = "buildSelectShow",
            BuildSelectAny = "buildSelectAny",
            BuildSelectList = "buildSelectList",
            MatchRules = "matchRules",
            SelfInfo = "selfInfo",
            RefreshCardInfo = "refreshCardInfo",
            RefreshShopInfo = "refreshShopInfo",
            MenuTool = "menuTool";

        /// <summary>
        /// Stands apart from the two lists because it carries both attributes: one string serves as
        /// the name of an action and of a state entry.
        /// </summary>
        [EventKey, StateKey]
        public const string TableMode = "tableMode";

        /// <summary>In the clicked building, and in a slot for items.</summary>
        [StateKey]
        public const string PowerName = "powerName",
            PowerDesc = "powerDesc",
            PowerNumber = "powerNumber",
            NotUpgradable = "notUpgradable",
            Held = "held",
            Listed = "listed";

        /// <summary>The kinds of machines, by which their numbers are kept.</summary>
        [StateKey]
        public const string Siege = "Siege",
            Aerial = "Aerial",
            Blockade = "Blockade";
    }
}
