namespace project.game.page;

using Kiv;
using project.core.component;
using project.core.view;
using project.game.component;

/// <summary>The menu's heartbeat and uploads, and what it does when its connection to the centre fails or breaks.</summary>
public sealed class MenuConnection : MenuPart
{
    private const string OnlineCheck = "onlineInfo";
    private const string FriendsCheck = "friendsOnline";
    private const string DataSync = "syncData";
    private const float OnlineCheckSeconds = 60;

    /// <summary>After an outage friends see the player as offline until then.</summary>
    private const float FriendsCheckSeconds = 10;
    private const float DataSyncSeconds = 5;

    private bool _isLogout;

    public MenuConnection(Menu menu)
        : base(menu)
    {
        Page.On(CommonComponent.Event.Logout, Logout);
        Page.Receive(NetworkComponent.Message.Reconnecting, OnReconnecting);
        Page.Receive(NetworkComponent.Message.ReconnectSuccess, OnReconnected);
        Page.Receive(NetworkComponent.Message.ReconnectFail, OnReconnectFailed);
        Page.Receive(NetworkComponent.Message.Replaced, LeaveCentre);
        Page.Receive(PlayerRoomComponent.Message.Success, OnConnected);
        // Nothing else tells the waiting screen that the centre could not be reached.
        Page.Receive(PlayerRoomComponent.Message.Fail, OnConnectFailed);
    }

    public void Start()
    {
        StartCheck();
        Page.Every(DataSync, DataSyncSeconds, Common.SyncUserData);
    }

    /// <summary>The end of the scene ends the rounds too.</summary>
    private void Stop()
    {
        Page.CancelRound(OnlineCheck);
        Page.CancelRound(FriendsCheck);
        Page.CancelRound(DataSync);
    }

    /// <summary>Sends the heartbeat and queries the zones now, and then every minute.</summary>
    private void StartCheck()
    {
        if (IsOffline)
            return;
        Page.Trigger(SystemEvent.Check);
        Page.Every(OnlineCheck, OnlineCheckSeconds, () => Page.Trigger(SystemEvent.Check));
        Page.Every(FriendsCheck, FriendsCheckSeconds, Menu.Main.Friends.ConnectAgain);
    }

    private void Logout()
    {
        Stop();
        _isLogout = true;
        CancelMatchmaking();
        PlayerRoom.Stop();
        PlayerRoom.Close();
    }

    /// <summary>A server that stood still may answer only after the player has read that it cannot be reached.</summary>
    private void OnConnected()
    {
        Menu.Main.Friends.ConnectAgain();
        Menu.Main.Chat.Join();
        if (Menu.Top is RoomListPage)
            PlayerRoom.Find();
    }

    private void OnConnectFailed()
    {
        CancelMatchmaking();
        Menu.Get<ReturnToBattle>().OnConnectFailed();
    }

    private void OnReconnecting()
    {
        Stop();
        PlayerRoom.Stop();
    }

    private void OnReconnected()
    {
        Page.Sync(() => Toast.Info("重连成功"));
        if (!ResumeAfterReconnect())
            return;
        Menu.Main.Friends.ConnectAgain();
        Menu.Get<RankedQueue>().CheckPlace();
        if (PlayerRoom.InRoom())
            PlayerRoom.AskForSeat();
        else if (Menu.Top is RoomListPage)
            PlayerRoom.Find();
    }

    private void OnReconnectFailed()
    {
        Toast.Error("重连失败");
        LeaveCentre();
    }

    private void LeaveCentre()
    {
        if (!ResumeAfterReconnect())
            return;
        CancelMatchmaking();
        Menu.Get<RoomListPage>().Leave();
    }

    private bool ResumeAfterReconnect()
    {
        if (_isLogout)
            return false;
        Start();
        return true;
    }

    private void CancelMatchmaking() => Menu.Get<RankedQueue>().Cancel();
}
