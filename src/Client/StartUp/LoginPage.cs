namespace project.core.page;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;
using project.core.component;
using project.core.request;
using project.core.view;

/// <summary>
/// The title, where the player logs in: on this device without a server, else to one of its accounts or a new one. It loads the player's data
/// and goes on to the menu, or to the first lesson for a new account.
/// </summary>
public sealed partial class LoginPage : NodePage
{
    private const float Delay = 0.5f;
    private const string DesktopChannel = "Desktop";

    private readonly BasePage Page;
    private readonly Json state;

    /// <summary>A login that this page has started is running.</summary>
    private bool wait;

    public LoginPage(BasePage page)
    {
        Page = page;
        state = InitState();
        page.RegisterRootPage(this, state);
        ShowTitle();
        ShowPlayers();
        Page.Trigger(SystemEvent.IsAuthorized);
        Common = CommonComponent.Of(page);
        Common.Uncover();
        state[Keys.Notice] = Common.LogoutReason;
        Common.LogoutReason = "";
    }

    /// <summary>Replaces what "start" does, when it answers true.</summary>
    public static Func<LoginPage, bool>? OnStartOverride { get; set; }

    public CommonComponent Common { get; }

    private static LoginView? View => ViewRoot.Get<LoginView>();
    private bool IsGone => Page.rootPage != this;
    private bool LacksConsent => state[Keys.NeedPrivacy].Flag && !state[Keys.PrivacyConfirm].Flag;

    /// <summary>"start" on the desktop channel: whoever was here last when there is a server, else the local player.</summary>
    public static bool StartOnDesktop(LoginPage page)
    {
        if (ChannelManager.Channel() != DesktopChannel || page.wait || page.LacksConsent)
            return false;
        if (Project.Single)
            page.LocalLoginFlow();
        else
            page.PlayAsLast();
        return true;
    }

    public void OnInit()
    {
        GameCenter.single.StartRoutine(AppVersionService.CheckVersion(null));
        GameCenter.single.PlayBGM(BuiltIn.Load<SoundClip>("menu"));
        GameCenter.single.OnLanguageEvent += ShowTitle;
        BindLogins();
        BindMessages();
        Page.OnClick(Keys.CloseGuide, (string wish) => LeaveForFirstTime(wish));
        BindPlayers();
        Later(ShowNews);
    }

    public void OnDestroy() => GameCenter.single.OnLanguageEvent -= ShowTitle;

    public void JumpScene(string sceneName) => Page.Trigger(SystemEvent.JumpScene, sceneName);

    /// <summary>Plays without any server. It also ends the wait for a server that is slow.</summary>
    public void LocalLoginFlow()
    {
        if (state[Keys.Jump].Flag)
            return;
        Try(() =>
        {
            LoginLocally();
            ShowJump();
            JumpScene("Main");
        });
    }

    /// <summary>Logs in the player of this device, with the name and looks that the store has.</summary>
    public void LoginLocally()
    {
        var playerId = Project.LocalPlayerId;
        CacheTools.LoadPlayer(playerId);
        var profile = GameSingleManager.single;
        Project.LoginLocally(
            Json.Object()
                .With("playerId", playerId)
                .With("platform", "local")
                .With("unionId", "")
                .With("openId", playerId)
                .With(Keys.NickName, profile.GetUserName())
                .With(Keys.Avatar, profile.GetUserAvatar())
                .With("country", profile.GetUserCountry())
                .With("title", profile.GetUserTitle())
        );
        Common.Login(Json.Object());
    }

    /// <summary>Fetches the cloud data of the account that has just logged in, and leaves the title.</summary>
    public void LoadFullUserData()
    {
        var player = AuthConnect.player;
        SetBusy(true);
        CoreRequest.CoreApi.GetFullUserData(
            (data, error) =>
            {
                if (IsGone || state[Keys.Jump].Flag || !ReferenceEquals(player, AuthConnect.player))
                    return;
                if (error == "")
                    Try(() => EnterGame(data));
                else
                    Fail("数据加载失败，请重试");
            }
        );
    }

    private static Json InitState()
    {
        var links = SettingsAsset.Load<LinkSettings>();
        return Json.Object()
            .With(Keys.Server, Project.Server)
            .With(Keys.Wait, true)
            .With(Keys.Jump, false)
            .With(Keys.IsPc, GameCenter.IsPc())
            .With(Keys.IsMobile, GameCenter.IsMobile())
            .With(Keys.NeedPrivacy, Project.Channel.needPrivacy)
            .With(Keys.HasTerms, links.termsUrl != "")
            .With(Keys.HasPrivacy, links.privacyUrl != "")
            .With(Keys.TipInfo, TipTools.Get());
    }

    private void BindLogins()
    {
        Page.OnClick(Keys.Start, Start);
        Page.OnClick(Keys.Test, LocalLoginFlow);
        Page.OnClick(Keys.LoginWechat, () => LoginWith(SocialPlatform.Wechat));
        Page.OnClick(Keys.LoginFacebook, () => LoginWith(SocialPlatform.Facebook));
        Page.OnClick(Keys.LoginTapTap, () => LoginWith(TapTapPlatform));

        Page.MarkSecret(Keys.LoginUser);
        Page.OnClick(Keys.LoginUser, () => ShowTokenInput(true));
        Page.OnEvent(Keys.LoginUser, UIEvent.Close, () => ShowTokenInput(false));
        Page.OnChange(Keys.LoginUser, (string token) => Page.Set(Keys.UserToken, token));
        Page.OnEvent(Keys.LoginUser, UIEvent.Confirm, LoginWithToken);

        Page.OnClick(Keys.ConfrimUser, () => Page.Set(Keys.PrivacyConfirm, !state[Keys.PrivacyConfirm].Flag));
        Page.OnClick(Keys.LinkYHXY, () => App.OpenLink(SettingsAsset.Load<LinkSettings>().termsUrl));
        Page.OnClick(Keys.LinkYSZC, () => App.OpenLink(SettingsAsset.Load<LinkSettings>().privacyUrl));
        Page.OnClick(Keys.ShowChangelog, () => View?.ShowChangelog());
    }

    private void BindMessages()
    {
        Page.Receive(SystemMessage.AutoLogin, (string _) => Toast.Info("登陆中"));
        Page.Receive(
            SystemMessage.IsAuthorized,
            (bool authorized) => Page.Set(Keys.NeedPrivacy, !authorized && Project.Channel.needPrivacy)
        );
        Page.Receive(SystemMessage.Authorized, (bool success) => OnAuthorized(success));
        Page.Receive(SystemMessage.GetRealStatus, (Json status) => CheckAge(status));
        Page.Receive(SystemMessage.LoginFinish, () => Common.RefreshUser(ShowPlayers));
        Page.Receive(CommonComponent.Message.LoginFail, (string code) => OnLoginFail(code));
        Page.Receive(CommonComponent.Message.JumpFail, () => Fail(History.ChangeFailed));
    }

    private static SocialPlatform TapTapPlatform =>
        Project.Channel.isChina ? SocialPlatform.TapCn : SocialPlatform.TapIo;

    private void Start()
    {
        if (OnStartOverride?.Invoke(this) == true)
            return;
        var channel = ChannelManager.Channel();
        if (wait)
            Toast.Info("登陆中");
        else if (LacksConsent)
            Toast.Info("请先同意下方用户协议和隐私政策，即可进入游戏");
        else if (channel == "Test")
            StartLogin("登陆中", () => Page.Trigger(SystemEvent.TestLogin));
        else if (channel == "TapTapCn")
            StartThroughStore(SocialPlatform.TapCn, TapTapPlatform, "TapTap授权中", "TapTap授权失败");
        else if (channel == "Steam")
            StartThroughStore(SocialPlatform.Steam, SocialPlatform.Steam, "Steam授权中", "Steam授权失败");
    }

    private void StartThroughStore(SocialPlatform app, SocialPlatform platform, string asking, string missing)
    {
        if (SocialManager.IsInstall(app))
            StartLogin(asking, () => LoginWith(platform));
        else
            Toast.Info(missing);
    }

    private void StartLogin(string toast, Action request)
    {
        if (wait)
            return;
        Toast.Info(toast);
        SetBusy(true);
        request();
    }

    private void LoginWith(SocialPlatform platform) => Page.Trigger(SystemEvent.AuthLogin, (int)platform);

    private void ShowTokenInput(bool isShown)
    {
        state[Keys.LoginShow] = !isShown;
        Page.Set(Keys.UserTokenShow, isShown);
    }

    private void LoginWithToken()
    {
        if (state[Keys.UserToken].Text is { Length: > 0 } token)
            Project.AuthFlow(token, null);
    }

    private void OnAuthorized(bool success)
    {
        if (success)
            return;
        if (Project.Single)
            LocalLoginFlow();
        else
            ShowLoginOptions();
    }

    private void OnLoginFail(string code)
    {
        if (IsCodeRefused(code))
            return;
        var reason =
            CommonComponent.LoginFailureText(code) ?? (code == "TIME_OUT" ? "LOGIN_NO_ANSWER" : "LOGIN_BAD_ANSWER");
        Fail(reason);
        if (!Project.Single)
            ShowLoginOptions();
    }

    private void ShowLoginOptions()
    {
        state[Keys.Wait] = false;
        state[Keys.TokenShow] = SocialManager.IsInstall(SocialPlatform.Token);
        state[Keys.WeachatShow] = SocialManager.IsInstall(SocialPlatform.Wechat);
        state[Keys.FacebookShow] = SocialManager.IsInstall(SocialPlatform.Facebook);
        state[Keys.TaptapShow] =
            SocialManager.IsInstall(SocialPlatform.TapCn) || SocialManager.IsInstall(SocialPlatform.TapIo);
        Page.Set(Keys.LoginShow, true);
    }

    /// <summary>Runs after every login. A player who fails the age check is logged out again.</summary>
    private void CheckAge(Json status)
    {
        if (!status["needReal"].Flag && !status["isUnderAge"].Flag && !status["isMoreTime"].Flag)
        {
            Try(() =>
            {
                BringProgress();
                LoadFullUserData();
            });
            return;
        }
        if (!status["needReal"].Flag && status["isUnderAge"].Flag)
            Toast.Info("根据国家规定该账号年龄不符合，无法继续游戏");
        SetBusy(false);
        Page.Trigger(SystemEvent.Logout);
    }

    private void EnterGame(Json data)
    {
        var isKnown = data is { IsObject: true, Count: > 0 };
        // The common component asks for the same data, and may have had its answer first.
        if (isKnown || !Common.HasProfile)
            Common.Login(isKnown ? data : Json.Object());
        if (_former is not null)
        {
            BringName(_former);
        }
        else if (!isKnown)
        {
            ShowWelcome();
            return;
        }
        ShowJump();
        Toast.Info("载入成功");
        Later(() => JumpScene("Main"));
    }

    private void ShowJump()
    {
        RunningRecord.SaveInterrupted();
        wait = true;
        state[Keys.Wait] = false;
        Page.Set(Keys.Jump, true);
        Common.ReadyJump();
    }

    /// <summary>Takes a step of the login. One that fails leaves nobody logged in, and a title that works.</summary>
    private void Try(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the login failed");
            Project.ForgetLogin();
            Fail(
                error is FileInUseException file
                    ? Texts.Translate("LOGIN_FILE_IN_USE", Path.GetFileName(file.Path))
                    : "登陆异常"
            );
        }
    }

    /// <summary>Says why, and lets the player try again.</summary>
    private void Fail(string reason)
    {
        SetBusy(false);
        state.With(Keys.Jump, false).With(Keys.Wait, true).With(Keys.Notice, reason);
    }

    private void SetBusy(bool isBusy)
    {
        wait = isBusy;
        state[Keys.Notice] = "";
        Page.Set(Keys.Busy, isBusy);
    }

    /// <summary>The game's name in the player's language, letter by letter.</summary>
    private void ShowTitle()
    {
        var english = AppNameManager.GetName(AppNameSettings.AppNameLanguage.English).ToUpperInvariant();
        var isChinese = Localization.Instance.Current == Language.Chinese;
        state[Keys.TitleLetters] = Letters(
            isChinese ? AppNameManager.GetName(AppNameSettings.AppNameLanguage.China) : english
        );
        Page.Set(Keys.SubtitleLetters, Letters(isChinese ? english : ""));

        static Json Letters(string text) => Json.List(text.Select(letter => (Json)letter.ToString()));
    }

    private void ShowNews()
    {
        if (!wait)
            View?.ShowLatestChangelog();
    }

    /// <summary>Runs the action after a short delay, unless the scene has ended by then.</summary>
    private void Later(Action action) =>
        GameCenter.single.WaitSeconds(
            Delay,
            () =>
            {
                if (!IsGone)
                    action();
            }
        );
}
