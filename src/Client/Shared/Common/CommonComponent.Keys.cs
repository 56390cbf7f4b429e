/*
 * Names the icon, event and state keys of the common component, each with a Chinese label, and
 * registers them with RefData. Event keys are the names that handlers such as those in
 * InitDialogEvents listen for, and data keys are names in the component's state, so a key that is
 * renamed here has to be renamed in the handlers, the state writes and the templates too.
 * RegisterRefData also reads the attribute keys from a data table and describes the fields of the
 * larger records through Define. It is static and uses no component instance.
 */
namespace project.core.component;

using Kiv;
using project.core.define;

// The keys that templates may bind to. The build checks every template against them.
public sealed partial class CommonComponent
{
    /// <summary>
    /// RefData gets this table whole, under "iconKey". The Avatar row has the same spelling as the
    /// folder icons/Avatar, from which OpenAvatars loads its textures.
    /// </summary>
    private static readonly (string Key, string Label)[] IconKeys =
    [
        ("Avatar", "头像"),
        ("Card", "卡牌"),
        ("Character", "角色"),
        ("Hero", "英雄"),
        ("Trick", "特技"),
        ("Buff", "Buff"),
        ("Skill", "Skill"),
        ("Item", "道具"),
        ("Equip", "装备"),
        ("Unit", "单位"),
        ("Build", "建筑"),
        ("Power", "天赋"),
        ("Medal", "徽章"),
        ("Strengthen", "强化"),
        ("User", "用户"),
        ("Data", "数据"),
        ("Task", "任务"),
        ("Science", "科技"),
        ("LegionScience", "军团科技"),
        ("Sprite", "缩略图"),
        ("Map", "地图"),
        ("Teach", "教学"),
        ("Flag", "国旗"),
        ("Team", "队伍"),
        ("Title", "称号"),
        ("Other", "其他"),
        ("Custom", "自定义"),
    ];

    /// <summary>
    /// One row stands for a key, not for a handler: showModal is listened to for Confirm, Cancel
    /// and Close but is listed once.
    /// </summary>
    private static readonly (string Key, string Label)[] EventKeys =
    [
        ("showModal", "模态框"),
        ("showNumber", "数量选择"),
        ("showToast", "通知栏"),
        ("showReward", "奖励"),
        ("showConfirm", "确认框"),
        ("showRedemptionCode", "兑换码"),
        ("showTips", "提示框"),
        ("changeAll", "总音量"),
        ("changeBgm", "音乐音量"),
        ("changeEff", "音效音量"),
        ("changeLanguage", "切换语言"),
        ("changeCountry", "切换国家"),
        ("changeFull", "切换全屏"),
        ("changeSize", "窗口大小"),
        ("changeQuality", "画质"),
        ("changeResolution", "分辨率"),
        ("changeFrameRate", "帧率"),
        ("quit", "离开游戏"),
        ("showSetting", "设置"),
        ("showSelfInfo", "个人信息"),
        ("showOtherInfo", "玩家信息"),
        ("showFeedback", "意见反馈"),
        ("seedFeedback", "发送意见"),
        ("changeFeedbackContent", "反馈内容"),
        ("changeFeedbackEmail", "反馈邮箱"),
        ("showLanguage", "语言列表"),
        ("showCountry", "国家列表"),
        ("showLog", "日志"),
        ("changeLogType", "日志类型"),
        ("loading", "加载"),
        ("changeInput", "输入框"),
        ("changeAvatar", "修改头像"),
        ("changeName", "修改昵称"),
        ("changeNumber", "修改数量"),
        ("refreshUser", "刷新用户"),
        ("showLoading", "显示load"),
        ("logout", "注销"),
        ("addQQGroup", "添加QQ群"),
        ("jumpTapTap", "跳转TapTap落地页"),
        ("share", "分享"),
        ("gameSetting", "游戏设置"),
        ("loginCode", "登陆码"),
        ("changeTitle", "切换称号"),
    ];

    /// <summary>
    /// A key with a dot names a field inside an object of the state: modalConsume.ok is the "ok" of
    /// the cost that Modal stores under modalConsume, and the object has a row of its own too. A
    /// search for a full key may miss the place that writes it, since OpenDialog joins confirmTitle
    /// from "confirm" and "Title". The objects user, other and config are not listed, because
    /// RegisterRefData adds them with their fields.
    /// </summary>
    private static readonly (string Key, string Label)[] DataKeys =
    [
        ("debug", "调试"),
        ("single", "单机"),
        ("editor", "编辑器"),
        ("channel", "渠道"),
        ("toastShow", "通知栏显示"),
        ("toastText", "通知栏文案"),
        ("toastType", "通知栏类型"),
        ("modalShow", "模态框显示"),
        ("numberShow", "数量选择显示"),
        ("confirmShow", "确认框显示"),
        ("modalTitle", "模态框标题"),
        ("modalDesc", "模态框描述"),
        ("modalConsume", "模态框消耗"),
        ("modalOk", "模态框符合"),
        ("confirmTitle", "确认框标题"),
        ("confirmDesc", "确认框描述"),
        ("loading", "加载进度"),
        ("loadingText", "加载文案"),
        ("isLoading", "加载中"),
        ("isWaiting", "等待中"),
        ("waitingText", "等待文案"),
        ("allValue", "总音量"),
        ("bgmValue", "音乐音量"),
        ("effValue", "音效音量"),
        ("languageKey", "当前语言"),
        ("languageValue", "语言索引"),
        ("languageSelect", "语言列表"),
        ("hasGivenName", "尚未取名"),
        ("countryKey", "国家键"),
        ("countryValue", "当前国家"),
        ("countryIndex", "国家索引"),
        ("countrySelect", "国家列表"),
        ("countrySearch", "国家搜索"),
        ("tipsShow", "提示框显示"),
        ("tipsTitle", "提示框标题"),
        ("tipsDesc", "提示框描述"),
        ("settingShow", "设置显示"),
        ("userInfoShow", "个人信息显示"),
        ("otherInfoShow", "玩家信息显示"),
        ("feedbackContent", "反馈内容"),
        ("feedbackEmail", "反馈邮箱"),
        ("feedbackShow", "反馈显示"),
        ("process", "进度"),
        ("languageShow", "语言列表显示"),
        ("countryShow", "国家列表显示"),
        ("logUiList", "UI日志"),
        ("logDataList", "数据日志"),
        ("logShow", "日志显示"),
        ("logType", "日志类型"),
        ("changeAvatarModal", "头像框显示"),
        ("changeNameModal", "昵称框显示"),
        ("selectAvatar", "所选头像"),
        ("selectName", "输入的昵称"),
        ("number", "数量"),
        ("minNumber", "最小数量"),
        ("maxNumber", "最大数量"),
        ("maxReconnectTimes", "最大重连数"),
        ("reconnectTimes", "重连数"),
        ("loadingEnd", "load结束"),
        ("loadingEndTime", "load结束时间"),
        ("loadingProcess", "阶段进度"),
        ("loadingProcessText", "阶段文案"),
        ("readyJumpShow", "准备跳转显示"),
        ("tipInfo", "跳转页提示"),
        ("devicePlatform", "设备平台"),
        ("sizeValue", "窗口大小索引"),
        ("sizeSelect", "窗口大小列表"),
        ("fullValue", "全屏索引"),
        ("fullSelect", "全屏列表"),
        ("qualityValue", "画质索引"),
        ("qualitySelect", "画质列表"),
        ("resolutionValue", "分辨率索引"),
        ("resolutionSelect", "分辨率列表"),
        ("frameRateValue", "帧率索引"),
        ("frameRateSelect", "帧率列表"),
        ("qqGroup", "QQ群"),
        ("appVersion", "版本"),
        ("loadingData", "数据加载"),
        ("loadingDataText", "数据加载文案"),
        ("changeInputShow", "输入框显示"),
        ("changeInputTitle", "输入框标题"),
        ("changeInputName", "输入的名称"),
        ("changeInputDesc", "输入的描述"),
        ("changeInputNameShow", "名称栏显示"),
        ("changeInputDescShow", "描述栏显示"),
        ("rewardList", "奖励列表"),
        ("redemptionCodeShow", "兑换码显示"),
        ("redemptionCodeText", "兑换码"),
        ("gameSettingInfo", "游戏设置"),
        ("gameSettingShow", "游戏设置显示"),
        ("loginCodeShow", "登陆码显示"),
        ("loginCodeInfo", "登陆码信息"),
        ("serverConfig", "服务端配置"),
        ("isLogin", "已登陆"),
        ("hasAccount", "有账号"),
        ("hasChatGroup", "有聊天群"),
        ("avatarSelect", "头像列表"),
        ("loginCodeInfo.code", "登陆码"),
        ("modalConsume.value", "价格"),
        ("modalConsume.ok", "可以支付"),
        ("gameSettingInfo.goToShow", "行军按钮"),
        ("gameSettingInfo.deployShow", "调度按钮"),
        ("gameSettingInfo.handleShow", "操作按钮"),
        ("gameSettingInfo.deployHandle", "调度方式"),
        ("gameSettingInfo.levelUpShow", "升级时机"),
    ];

    public static void RegisterRefData()
    {
        // Attribute keys come from the relation group table, one for each row. The label joins
        // name and id with a bar, so a row with the name Attack and the id atk reads Attack|atk,
        // and two rows of the same name can be told apart.
        foreach (var row in Define.LoadData(game.define.RelationGroupData.type, RelationGroupInfo.fields))
            RefData.AddRef("attrKey", row["id"].Text, $"{row["name"].Text}|{row["id"].Text}");
        RefData.AddRefs("iconKey", IconKeys);
        RefData.AddRef("refreshKey", COMPONENT_KEY, "Common组件");
        // These rows need a loop, because each of them takes the extra text "通用" before its label,
        // which the pairs in the table do not hold.
        foreach (var (key, label) in EventKeys)
            RefData.AddRef("eventKey", key, "通用", label);

        // The component is entered in two steps: its key is a row under "dataKey", and the same
        // key then names the group that holds DataKeys.
        RefData.AddRef("dataKey", COMPONENT_KEY, "Common组件");
        RefData.AddRefs(COMPONENT_KEY, DataKeys);
        // These three hang under the component's key, like its state. Below, the same field lists
        // are registered again as structures under names of their own.
        Define.AddRef(COMPONENT_KEY, "user", "用户信息", game.define.UserInfo.fields);
        Define.AddRef(COMPONENT_KEY, "other", "玩家信息", OtherUser.fields);
        Define.AddRef(COMPONENT_KEY, "config", "配置信息", game.define.ConfigInfo.fields);

        Define.AddRef("BaseInfo", "基础数据结构", define.BaseInfo.fields);
        Define.AddRef("UiInfo", "UI信息", UiInfo.fields);
        Define.AddRef("LogInfo", "日志结构", LogInfo.fields);
        Define.AddRef("UserInfo", "用户结构", game.define.UserInfo.fields);
        Define.AddRef("其他用户数据", "用户简易结构", OtherUser.fields);
        Define.AddRef("ConfigInfo", "配置信息", game.define.ConfigInfo.fields);
        Define.AddRef("ListInfo", "列表数据格式", ListInfo.fields);
    }
}
