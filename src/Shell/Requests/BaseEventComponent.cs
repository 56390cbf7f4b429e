namespace Kiv;

using Hexmarch;

/// <summary>
/// The page component through which every page reaches the services. A page raises a <see cref="SystemEvent"/>; this
/// component handles it and sends a <see cref="SystemMessage"/> to the page that is current by then. It is created in
/// the first scene and persists across scenes.
/// </summary>
public sealed partial class BaseEventComponent(BasePage page) : GlobalNodeComponent
{
    /// <summary>The distribution channel as it was when the handlers were bound.</summary>
    private ChannelInfo _channel;

    public BasePage Page { get; private set; } = page;
    public bool IsInitialized { get; private set; }

    private static ProjectUpdateManager Queue => ProjectUpdateManager.single;

    public string GetKey() => "baseEvent";

    public Json GetState() => Json.Object();

    public void OnPage(BasePage page) => Page = page;

    public void OnInit()
    {
        IsInitialized = true;
        _channel = ChannelManager.Info();
        SocialManager.Bind(_ => Page.Send(SystemMessage.SocialLogout));
        BindScenes();
        BindProfile();
        BindPlatform();
        BindBackend();
        BindLobby();
        BindTeam();
        BindRooms();
        BindCentre();
        BindLogin();
    }

    public void OnDestroy() => IsInitialized = false;

    private void BindScenes()
    {
        Page.On(SystemEvent.JumpScene, (string scene) => History.Jump(scene));
        Page.On(SystemEvent.BackScene, History.Back);
        Page.On(SystemEvent.ReplaceScene, (string scene) => History.Replace(scene));
        Page.On(SystemEvent.ReplaceScene, () => History.Replace(History.CurrentScene));
    }

    /// <summary>A callback for a service that answers on a network thread.</summary>
    private Action<bool> Answer(SystemValue message) =>
        Queue.OnMainThread<bool>(success => Page.Send(message, success));

    private static void Report(string name, string key, string value) =>
        AnalyticsManager.Event(name, new Dictionary<string, object?> { [key] = value });
}
