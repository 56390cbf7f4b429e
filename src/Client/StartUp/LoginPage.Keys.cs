namespace project.core.page;

using Kiv;

public sealed partial class LoginPage
{
    public const string PAGE_KEY = "LoginPage";

    private static readonly (string Key, string Label)[] EventKeys =
    [
        ("loginGuest", "游客登录"),
        ("loginWechat", "微信登录"),
        ("loginFacebook", "脸书登录"),
        ("loginTapTap", "TAPTAP登录"),
        ("start", "开始"),
        ("loading", "加载"),
        ("selectId", "选择ID"),
        ("inputName", "输入昵称"),
        ("showGuide", "显示引导"),
        ("nextGuide", "下一个引导"),
        ("closeGuide", "关闭引导"),
        ("loginUser", "登陆用户"),
        ("confrimUser", "确认用户"),
        ("linkYHXY", "跳转用户协议"),
        ("linkYSZC", "跳转隐私政策"),
        ("loginCodeLogin", "登陆码登陆"),
        ("showChangelog", "更新记录"),
        ("test", "测试进入"),
    ];

    private static readonly (string Key, string Label)[] DataKeys =
    [
        ("loading", "加载进度"),
        ("downloading", "下载进度"),
        ("isDownloading", "下载中"),
        ("appDownloading", "app下载进度"),
        ("isAppDownloading", "app下载中"),
        ("update", "更新中"),
        ("wait", "等待开始"),
        ("jump", "跳转中"),
        ("process", "进度"),
        ("appSize", "app尺寸"),
        ("resourceSize", "资源尺寸"),
        ("identity", "身份"),
        ("identityTab", "身份TAB"),
        ("nickName", "昵称"),
        ("avatar", "头像"),
        ("userId", "ID"),
        ("guideShow", "引导显示"),
        ("guideList", "引导列表"),
        ("guideIndex", "引导索引"),
        ("guideLast", "引导结束"),
        ("end", "结束"),
        ("tipInfo", "提示信息"),
        ("userToken", "Token"),
        ("privacyConfirm", "隐私确认"),
        ("needPrivacy", "需要隐私确认"),
        ("authorized", "授权信息"),
        ("isMobile", "手机"),
        ("isPc", "电脑"),
        ("loginShow", "登录显示"),
        ("tokenShow", "TOKEN显示"),
        ("guestShow", "GUEST显示"),
        ("weachatShow", "微信显示"),
        ("facebookShow", "脸书显示"),
        ("taptapShow", "TAPTAP显示"),
        ("idSelectShow", "ID选择"),
        ("nameSelectShow", "昵称选择"),
        ("userTokenShow", "Token显示"),
        ("server", "服务器地址"),
        ("busy", "登陆中"),
        ("notice", "失败原因"),
        ("hasTerms", "有用户协议"),
        ("hasPrivacy", "有隐私政策"),
        ("titleLetters", "游戏名"),
        ("subtitleLetters", "副标题"),
    ];

    public static void RegisterRefData()
    {
        RefData.AddRefs("eventKey", EventKeys);
        RefData.AddRef("dataKey", PAGE_KEY, "login页面");
        RefData.AddRefs(PAGE_KEY, DataKeys);
    }
}
