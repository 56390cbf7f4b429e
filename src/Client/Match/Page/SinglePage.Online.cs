namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.component;

// The room behind an online match: its chat, reconnecting, and leaving it.
public sealed partial class SinglePage
{
    private void BindRoom()
    {
        Page.OnEvent(Keys.ChatHandle, UIEvent.Send, () => Page.Sync(() => ChatView.Show(PlayerRoom.Chat)));
        Page.OnEvent(Keys.ChatHandle, UIEvent.Send, (string phrase) => PlayerRoom.Chat(phrase));
        Page.Receive(
            PlayerRoomComponent.Message.Chat,
            (Json line) => ChatMessage.Show(line["name"].Text, line["message"].Text, line["identity"].Int)
        );
        Page.Receive(PlayerRoomComponent.Message.PlayerLeft, (string name) => OnPlayerLeft(name));
        Defer(NetworkComponent.Message.Reconnecting, OnReconnecting);
        Defer(NetworkComponent.Message.ReconnectSuccess, OnReconnected);
        Defer(NetworkComponent.Message.ReconnectFail, OnReconnectFailed);
    }

    /// <summary>The leaver's side gives up, and the others should know why.</summary>
    private void OnPlayerLeft(string name)
    {
        if (!HasEnded)
            Toast.Info(string.Format(Texts.Translate("ONLINE_PLAYER_LEFT"), name));
    }

    private void OnReconnecting()
    {
        LogTools.Action("[FrameMonitor] Reconnecting: reset stall timer (keep round alive)");
        _lastGameTime = GameTime;
        _lastGameTimeChangeAt = Stage.Clock.Time;
    }

    private void OnReconnected()
    {
        LogTools.Action("ReconnectSuccess");
        if (state[Keys.StartGame].Flag)
            StartCheck();
    }

    private void OnReconnectFailed()
    {
        LogTools.Action("ReconnectFail");
        PlayerRoom.Disabled();
        // A battle that is over, or played alone, loses nothing but its room.
        if (HasEnded || !IsOnline)
            LeaveRoom();
        else
            Page.Trigger(SingleSystemEvent.Error, "reconnect_fail");
    }

    /// <summary>Gives up the seat and the connection.</summary>
    private void LeaveRoom()
    {
        if (PlayerRoom.IsConnect())
            PlayerRoom.Leave();
        PlayerRoom.Close();
        LoadingOverlay.Hide();
    }
}
