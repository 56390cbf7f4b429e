namespace project.core.page;

using Kiv;

public sealed partial class LoginPage
{
    public const string PAGE_KEY = "LoginPage";

    public static void RegisterRefData() => PageKeys.Declare(typeof(Keys), PAGE_KEY);

    /// <summary>The names under which the templates raise actions and read the state.</summary>
    private static class Keys
    {
        [EventKey]
        public const string LoginGuest = "loginGuest",
            LoginWechat = "loginWechat",
            LoginFacebook = "loginFacebook",
            LoginTapTap = "loginTapTap",
            Start = "start",
            CloseGuide = "closeGuide",
            LoginUser = "loginUser",
            ConfrimUser = "confrimUser",
            LinkYHXY = "linkYHXY",
            LinkYSZC = "linkYSZC",
            LoginCodeLogin = "loginCodeLogin",
            ShowChangelog = "showChangelog",
            ShowPlayers = "showPlayers",
            Test = "test";

        [StateKey]
        public const string Wait = "wait",
            Jump = "jump",
            NickName = "nickName",
            Avatar = "avatar",
            GuideShow = "guideShow",
            HasPlayedAlone = "hasPlayedAlone",
            TipInfo = "tipInfo",
            UserToken = "userToken",
            PrivacyConfirm = "privacyConfirm",
            NeedPrivacy = "needPrivacy",
            IsMobile = "isMobile",
            IsPc = "isPc",
            LoginShow = "loginShow",
            TokenShow = "tokenShow",
            WeachatShow = "weachatShow",
            FacebookShow = "facebookShow",
            TaptapShow = "taptapShow",
            UserTokenShow = "userTokenShow",
            Server = "server",
            PlayAs = "playAs",
            PlayersShow = "playersShow",
            Players = "players",
            Name = "name",
            Place = "place",
            Busy = "busy",
            Notice = "notice",
            HasTerms = "hasTerms",
            HasPrivacy = "hasPrivacy",
            TitleLetters = "titleLetters",
            SubtitleLetters = "subtitleLetters";
    }
}
