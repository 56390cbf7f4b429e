namespace Kiv;

/// <summary>
/// The frame around the game's scenes: the page that is shown, and the connection messages that it receives.
/// </summary>
public static partial class Project
{
    /// <summary>None before the first scene has its page; news of that time are dropped.</summary>
    public static BasePage? CurrentPage { get; private set; }

    /// <summary>The distribution channel of this build. Start-up sets it once the channel is known.</summary>
    public static ChannelInfo Channel { get; set; }

    public static void SetPage(BasePage? page) => CurrentPage = page;

    public static void NoticeGameServer(bool success) =>
        Tell(success, SystemMessage.ConnectSuccess, SystemMessage.ConnectFail);

    public static void ReconnectingGameServer() => CurrentPage?.Send(SystemMessage.Reconnecting);

    public static void ReconnectGameServer(bool success) =>
        Tell(success, SystemMessage.ReconnectSuccess, SystemMessage.ReconnectFail);

    public static void ReconnectingCenterServer() => CurrentPage?.Send(SystemMessage.CenterReconnecting);

    public static void ReconnectCenterServer(bool success) =>
        Tell(success, SystemMessage.CenterReconnectSuccess, SystemMessage.CenterReconnectFail);

    private static void Tell(bool success, SystemValue well, SystemValue badly) =>
        CurrentPage?.Send(success ? well : badly);
}
