namespace project.core.component;

using Kiv;
using project.core.define;

// The keys that templates may bind to. The build checks every template against them.
public sealed partial class CommonComponent
{
    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(Keys), COMPONENT_KEY, isGlobal: true);
        foreach (var setting in BattleSettings.All)
            RefData.AddRef(COMPONENT_KEY, setting.Key, setting.Label);
        Define.AddRef(COMPONENT_KEY, Keys.User, "用户信息", game.define.UserInfo.fields);
        Define.AddRef(COMPONENT_KEY, Keys.Config, "配置信息", game.define.ConfigInfo.fields);

        Define.AddRef("BaseInfo", "基础数据结构", define.BaseInfo.fields);
        Define.AddRef("UiInfo", "UI信息", UiInfo.fields);
        Define.AddRef("LogInfo", "日志结构", LogInfo.fields);
        Define.AddRef("UserInfo", "用户结构", game.define.UserInfo.fields);
        Define.AddRef("其他用户数据", "用户简易结构", OtherUser.fields);
        Define.AddRef("ConfigInfo", "配置信息", game.define.ConfigInfo.fields);
        Define.AddRef("ListInfo", "列表数据格式", ListInfo.fields);
    }

    /// <summary>The names under which the templates raise actions and read the state.</summary>
    private static class Keys
    {
        [EventKey]
        public const string ShowModal = "showModal",
            ShowNumber = "showNumber",
            ShowReward = "showReward",
            ShowConfirm = "showConfirm",
            ShowRedemptionCode = "showRedemptionCode",
            ShowTips = "showTips",
            ChangeAll = "changeAll",
            ChangeBgm = "changeBgm",
            ChangeEff = "changeEff",
            ChangeLanguage = "changeLanguage",
            ChangeCountry = "changeCountry",
            ChangeFull = "changeFull",
            ChangeSize = "changeSize",
            ChangeQuality = "changeQuality",
            ChangeResolution = "changeResolution",
            ChangeFrameRate = "changeFrameRate",
            Quit = "quit",
            ShowSetting = "showSetting",
            ShowSelfInfo = "showSelfInfo",
            ShowFeedback = "showFeedback",
            SeedFeedback = "seedFeedback",
            ChangeFeedbackContent = "changeFeedbackContent",
            ChangeFeedbackEmail = "changeFeedbackEmail",
            ShowLanguage = "showLanguage",
            ShowCountry = "showCountry",
            ShowLog = "showLog",
            ChangeLogType = "changeLogType",
            ChangeInput = "changeInput",
            ChangeAvatar = "changeAvatar",
            ChangeName = "changeName",
            ChangeNumber = "changeNumber",
            RefreshUser = "refreshUser",
            ShowLoading = "showLoading",
            Logout = "logout",
            AddQQGroup = "addQQGroup",
            JumpTapTap = "jumpTapTap",
            Share = "share",
            GameSetting = "gameSetting",
            LoginCode = "loginCode",
            ChangeTitle = "changeTitle";

        [StateKey]
        public const string Debug = "debug",
            Single = "single",
            Editor = "editor",
            Channel = "channel",
            ModalShow = "modalShow",
            NumberShow = "numberShow",
            ConfirmShow = "confirmShow",
            ModalConsume = "modalConsume",
            ModalOk = "modalOk",
            ModalHarmless = "modalHarmless",
            LoadingText = "loadingText",
            IsLoading = "isLoading",
            IsWaiting = "isWaiting",
            WaitingText = "waitingText",
            AllValue = "allValue",
            BgmValue = "bgmValue",
            EffValue = "effValue",
            LanguageKey = "languageKey",
            LanguageValue = "languageValue",
            LanguageSelect = "languageSelect",
            NeedsName = "needsName",
            CountryValue = "countryValue",
            CountryIndex = "countryIndex",
            CountrySelect = "countrySelect",
            CountrySearch = "countrySearch",
            TipsShow = "tipsShow",
            SettingShow = "settingShow",
            UserInfoShow = "userInfoShow",
            FeedbackContent = "feedbackContent",
            FeedbackEmail = "feedbackEmail",
            FeedbackShow = "feedbackShow",
            Process = "process",
            LanguageShow = "languageShow",
            CountryShow = "countryShow",
            LogUiList = "logUiList",
            LogDataList = "logDataList",
            LogShow = "logShow",
            LogType = "logType",
            ChangeAvatarModal = "changeAvatarModal",
            ChangeNameModal = "changeNameModal",
            SelectAvatar = "selectAvatar",
            SelectName = "selectName",
            Number = "number",
            MinNumber = "minNumber",
            MaxNumber = "maxNumber",
            MaxReconnectTimes = "maxReconnectTimes",
            ReconnectTimes = "reconnectTimes",
            LoadingEnd = "loadingEnd",
            LoadingEndTime = "loadingEndTime",
            LoadingProcess = "loadingProcess",
            LoadingProcessText = "loadingProcessText",
            ReadyJumpShow = "readyJumpShow",
            TipInfo = "tipInfo",
            DevicePlatform = "devicePlatform",
            QqGroup = "qqGroup",
            AppVersion = "appVersion",
            ChangeInputShow = "changeInputShow",
            ChangeInputTitle = "changeInputTitle",
            ChangeInputName = "changeInputName",
            ChangeInputDesc = "changeInputDesc",
            ChangeInputNameShow = "changeInputNameShow",
            ChangeInputDescShow = "changeInputDescShow",
            RewardList = "rewardList",
            RedemptionCodeShow = "redemptionCodeShow",
            RedemptionCodeText = "redemptionCodeText",
            GameSettingInfo = "gameSettingInfo",
            GameSettingShow = "gameSettingShow",
            GameSettingList = "gameSettingList",
            LoginCodeShow = "loginCodeShow",
            LogoutShow = "logoutShow",
            PlayerCode = "playerCode",
            ServerConfig = "serverConfig",
            IsLogin = "isLogin",
            HasAccount = "hasAccount",
            HasChatGroup = "hasChatGroup",
            AvatarSelect = "avatarSelect",
            User = "user",
            Config = "config";

        [EventKey, StateKey]
        public const string Loading = "loading";

        /// <summary>What the templates read; the code makes these names from that of a dialog or a setting.</summary>
        [StateKey]
        public const string TipsTitle = "tipsTitle",
            TipsDesc = "tipsDesc",
            ModalTitle = "modalTitle",
            ModalDesc = "modalDesc",
            ConfirmTitle = "confirmTitle",
            ConfirmDesc = "confirmDesc",
            FullValue = "fullValue",
            FullSelect = "fullSelect",
            SizeValue = "sizeValue",
            SizeSelect = "sizeSelect",
            QualityValue = "qualityValue",
            QualitySelect = "qualitySelect",
            ResolutionValue = "resolutionValue",
            ResolutionSelect = "resolutionSelect",
            FrameRateValue = "frameRateValue",
            FrameRateSelect = "frameRateSelect";

        /// <summary>In the rows of the battle's settings.</summary>
        [StateKey]
        public const string Key = "key",
            Label = "label",
            Value = "value",
            IsOn = "isOn",
            Options = "options";
    }
}
