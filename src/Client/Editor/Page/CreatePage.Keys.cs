namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the editor's templates may use.
public sealed partial class CreatePage
{
    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(Keys), PAGE_KEY);
        Define.AddRef(PAGE_KEY, Keys.CharacterInfo, "角色信息", UserCharacterInfo.fields);
        Define.AddRef(PAGE_KEY, Keys.MapInfo, "地图信息", LocalMapInfo.fields);
        Define.AddRef(PAGE_KEY, Keys.ElementDetail, "元素详情", ElementDetail.fields);
        Define.AddRef(PAGE_KEY, Keys.ElementInfo, "元素信息", ElementInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(ElementInfo.UI_KEY, ElementInfo.UI_LABEL, ElementInfo.fields);
        Define.AddRef(ElementDetail.UI_KEY, ElementDetail.UI_LABEL, ElementDetail.fields);
        Define.AddRef(LocalMapInfo.UI_KEY, LocalMapInfo.UI_LABEL, LocalMapInfo.fields);
        Define.AddRef(define.MapData.UI_KEY, define.MapData.UI_LABEL, define.MapData.fields);
        Define.AddRef(CharacterInfo.UI_KEY, CharacterInfo.UI_LABEL, CharacterInfo.fields);
        Define.AddRef(UserCharacterInfo.UI_KEY, UserCharacterInfo.UI_LABEL, UserCharacterInfo.fields);
    }

    /// <summary>The names under which the templates raise actions and read the state.</summary>
    internal static class Keys
    {
        [EventKey]
        public const string SwitchType = "switchType",
            SelectHandle = "selectHandle",
            SelectElement = "selectElement",
            Out = "out",
            Save = "save",
            Check = "check",
            Test = "test",
            SaveOfficial = "saveOfficial",
            TestOfficial = "testOfficial",
            ChangeDetail = "changeDetail",
            ChangeAi = "changeAi",
            ChangePlayer = "changePlayer",
            ChangeSetting = "changeSetting",
            ChangeSettingData = "changeSettingData",
            ChangeMapConfig = "changeMapConfig",
            ChangeCharacter = "changeCharacter",
            ChangeType = "changeType",
            ChangeCard = "changeCard",
            ChangeInstall = "changeInstall",
            ChangeUse = "changeUse",
            SelectPositionsHandle = "selectPositionsHandle",
            SelectPositionHandle = "selectPositionHandle",
            SelectTargetHandle = "selectTargetHandle",
            OneClickBeautify = "oneClickBeautify",
            ChangeEvent = "changeEvent",
            ShowMapEvents = "showMapEvents";

        /// <summary>The choices of a loadout: items, badges and talents.</summary>
        [StateKey]
        public const string UseList = "useList",
            InstallList = "installList",
            CardList = "cardList";

        /// <summary>In an element's detail: the paths of its troops.</summary>
        [StateKey]
        public const string AllPositions = "allPositions";

        [StateKey]
        public const string Type = "type",
            HandleShow = "handleShow",
            LandformsIndex = "landformsIndex",
            TerrainsIndex = "terrainsIndex",
            RoadsIndex = "roadsIndex",
            DecorationsIndex = "decorationsIndex",
            AllowScroll = "allowScroll",
            Handle = "handle",
            HandleMoveShow = "handleMoveShow",
            HandleSelectShow = "handleSelectShow",
            HandleLinkShow = "handleLinkShow",
            HandleBrushShow = "handleBrushShow",
            HandleClearShow = "handleClearShow",
            AiShow = "aiShow",
            PlayerShow = "playerShow",
            SettingShow = "settingShow",
            TypeShow = "typeShow",
            DetailShow = "detailShow",
            SelectPositionShow = "selectPositionShow",
            SelectPositionsShow = "selectPositionsShow",
            SelectPositionType = "selectPositionType",
            SelectTargetShow = "selectTargetShow",
            CharacterList = "characterList",
            CharacterShow = "characterShow",
            CharacterIndex = "characterIndex",
            CardShow = "cardShow",
            InstallShow = "installShow",
            UseShow = "useShow",
            EventList = "eventList",
            EventIndex = "eventIndex",
            EventSelectTarget = "eventSelectTarget",
            MapKind = "mapKind",
            Unsaved = "unsaved",
            Problem = "problem",
            DetailRows = "detailRows",
            OwnerList = "ownerList",
            TeamList = "teamList",
            CharacterId = "characterId",
            Health = "health",
            AddHealth = "addHealth",
            IntervalTime = "intervalTime",
            DelayTime = "delayTime",
            OpenSustainedTime = "openSustainedTime",
            OpenWaitTime = "openWaitTime",
            Value = "value",
            Color = "color",
            CharacterInfo = "characterInfo",
            MapInfo = "mapInfo",
            ElementDetail = "elementDetail",
            ElementInfo = "elementInfo";

        /// <summary>The palettes, by layer.</summary>
        [StateKey]
        public const string LandformsList = "landformsList",
            TerrainsList = "terrainsList",
            RoadsList = "roadsList",
            BuildsList = "buildsList",
            ElementsList = "elementsList",
            DecorationsList = "decorationsList";

        /// <summary>In an element's detail.</summary>
        [StateKey]
        public const string Player = "player",
            Positions = "positions",
            NotRecovery = "notRecovery",
            NotControl = "notControl";
    }
}
