namespace Hexmarch.Tests;

using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Logic;

/// <summary>Points the process's own hub at a server, and puts it back offline at the end.</summary>
internal sealed class OnlineHub : IDisposable
{
    public OnlineHub(int port)
    {
        Client.DefaultSettings();
        var address = $"127.0.0.1:{port}";
        ConnectManager.ServerSettings = new()
        {
            HostType = HostingOption.OnlineMode,
            GameServerAddress = address,
            CenterServerAddress = address,
        };
        ConnectManager.UpdateSetting();
        Client.BindCenter(address);
        Client.OnPlayerInit = player => player.Inited(Json.Object().With("nickName", $"player {player.UserId}"));
    }

    public static void Pump() => DispatchManager.DM!.Update(0.01f);

    public void Dispose()
    {
        AuthConnect.Logout();
        ChatService.Leave();
        // The goodbyes leave now, and not with the next test's connection.
        Pump();
        Client.Close();
        Client.OnPlayerInit = null;
        Client.OnError = null;
        Client.DefaultSettings();
    }
}
