namespace project.game.page;

using project.core.view;
using project.game.component;

// What the menu does when its connection to the centre fails or breaks.
public sealed partial class MainPage
{
    private bool _isLogout;

    private void InitConnectionEvents()
    {
        Page.Receive(NetworkComponent.Message.Reconnecting, OnReconnecting);
        Page.Receive(NetworkComponent.Message.ReconnectSuccess, OnReconnected);
        Page.Receive(NetworkComponent.Message.ReconnectFail, OnReconnectFailed);
        // Nothing else tells the waiting screen that the centre could not be reached.
        Page.Receive(PlayerRoomComponent.Message.Fail, CancelMatchmaking);
    }

    private void Disconnect()
    {
        _isLogout = true;
        CancelMatchmaking();
        PlayerRoom.Stop();
        PlayerRoom.Close();
    }

    private void OnReconnecting()
    {
        StopChecks();
        PlayerRoom.Stop();
    }

    /// <summary>The player may have lost the seat or the place in the queue meanwhile, and gives up both.</summary>
    private void OnReconnected()
    {
        Page.Sync(() => Toast.Info("重连成功"));
        if (!ResumeAfterReconnect())
            return;
        if (PlayerRoom.InRoom())
        {
            PlayerRoom.Leave();
        }
        else if (state[NETWORK_PAGE].Flag)
        {
            PlayerRoom.Find();
        }
    }

    private void OnReconnectFailed()
    {
        Toast.Error("重连失败");
        if (ResumeAfterReconnect())
            CloseNetworkPage();
    }

    private bool ResumeAfterReconnect()
    {
        if (_isLogout)
            return false;
        StartCheck();
        StartSyncData();
        CancelMatchmaking();
        return true;
    }
}
