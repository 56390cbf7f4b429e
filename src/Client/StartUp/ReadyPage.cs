namespace project.core.page;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>The first page: it shows how far start-up and a content update are, then goes on to the title.</summary>
public sealed class ReadyPage : NodePage
{
    public const string PAGE_KEY = "ReadyPage";

    [StateKey]
    private const string PROCESS = "process",
        LOADING = "loading",
        IS_LOADING = "isLoading",
        LOADING_TEXT = "loadingText",
        DOWNLOADING = "downloading",
        IS_DOWNLOADING = "isDownloading",
        IS_APP_DOWNLOADING = "isAppDownloading",
        APP_DOWNLOADING = "appDownloading",
        APP_SIZE = "appSize",
        RESOURCE_SIZE = "resourceSize",
        UPDATE = "update",
        WAIT = "wait",
        NOTICE = "notice",
        HAS_ADDRESS = "hasAddress",
        DAMAGED = "damaged";

    [EventKey]
    private const string Download = "downloadApp",
        Close = "closeGame";

    /// <summary>More names would not fit; the log has them all.</summary>
    private const int MostNamed = 5;

    private readonly BasePage Page;
    private readonly Json state = Json.Object().With(LOADING, 0).With(DOWNLOADING, 0).With(APP_DOWNLOADING, 0);

    public ReadyPage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, state);
    }

    public static void RegisterRefData() => PageKeys.Declare(typeof(ReadyPage), PAGE_KEY);

    public void OnInit()
    {
        Page.Receive(SystemMessage.InitApp, (int steps) => OnStepCount(steps));
        Page.Receive(SystemMessage.InitAppKey, (string key) => OnStep(key));
        Page.Receive(SystemMessage.InitResource, (float fraction) => ShowDownload(fraction));
        Page.Receive(SystemMessage.AppNeedUpgrade, OfferNewVersion);
        Page.Receive(SystemMessage.NetworkOffline, (float _) => Page.Set(NOTICE, "START_NO_NETWORK"));
        // Once the game has its common component, that one shows errors, also on a return to this page.
        if (!Page.IsReceive(SystemMessage.Error))
            Page.Receive(SystemMessage.Error, (string error) => Page.Set(NOTICE, error));
        Page.Receive(SystemMessage.RequestPermission, (string name) => RequestPermission(name));
        Page.OnClick(Download, OpenDownloadAddress);
        Page.OnClick(Close, () => App.Quit());
    }

    public void OnDestroy() => Page.CancelRound(APP_DOWNLOADING);

    private void OnStepCount(int steps)
    {
        LogTools.Log("{0} {1}", ["InitApp", steps]);
        state[IS_LOADING] = true;
        Page.Set(LOADING, steps);
        if (Project.FinishInit)
            Page.Trigger(SystemEvent.JumpScene, "Login");
    }

    private void OnStep(string key)
    {
        LogTools.Log("{0} {1}", ["InitAppKey", key]);
        switch (key)
        {
            case "resourceDownload":
                state.With(IS_DOWNLOADING, true).With(IS_LOADING, false).With(NOTICE, "");
                state[RESOURCE_SIZE] = Resource.GetNamespace("").lastSize;
                ShowDownload(0);
                break;
            case "resourceFinish":
                state.With(IS_DOWNLOADING, false).With(UPDATE, true);
                ShowDownload(1);
                break;
            case "projectFail":
                Page.Set(NOTICE, "START_RETRYING");
                break;
            case "contentDamaged":
                Page.Set(DAMAGED, string.Join(", ", Project.DamagedContent.Take(MostNamed)));
                break;
            case "flowFinish":
                state[WAIT] = true;
                break;
        }
    }

    private void ShowDownload(float fraction)
    {
        var size = state[RESOURCE_SIZE].Int;
        state[LOADING_TEXT] = $"{fraction},{size * fraction},{size}";
        state[PROCESS] = (int)(fraction * 100);
        Page.Set(DOWNLOADING, fraction);
    }

    /// <summary>A phone fetches and installs the package itself. On a desktop the player gets a button to the address.</summary>
    private void OfferNewVersion()
    {
        LogTools.Log("AppNeedUpgrade");
        var isStore = ChannelManager.IsTapTap(ChannelManager.Channel());
        state.With(IS_LOADING, false).With(APP_SIZE, Resource.info.androidSize);
        state[HAS_ADDRESS] = isStore || App.IsWebLink(Resource.info.androidUrl);
        Page.Set(IS_APP_DOWNLOADING, true);
        if (Plugins.Host is null)
            return;
        if (isStore)
            OpenDownloadAddress();
        else
            DownloadPackage();
    }

    private void DownloadPackage()
    {
        Page.Every(APP_DOWNLOADING, 1, () => Page.Set(APP_DOWNLOADING, AndroidDownload.Process()));
        GameCenter.single.StartRoutine(AndroidDownload.Download(Resource.info.androidUrl, Install));

        static void Install(string? path)
        {
            if (path is not null)
                AndroidDownload.Install(path);
        }
    }

    private void RequestPermission(string name)
    {
        if (AndroidPermission.PermissionMap.ContainsKey(name))
            Page.Trigger(SystemEvent.Permission, name);
    }

    private void OpenDownloadAddress()
    {
        if (ChannelManager.IsTapTap(ChannelManager.Channel()))
            Page.Trigger(SystemEvent.UpdateLocation, "");
        else
            App.OpenLink(Resource.info.androidUrl);
    }
}
