/*
 * Ties the room host to the frame loop: OnInit prepares the mode, the room manager and the network
 * service, OnUpdate handles queued messages from the centre and then advances the rooms, and
 * OnDestroy disconnects. It also makes the game of each room, so SetCoreFactory has to be called
 * before the first room is created. While the mode is off, _initialized stays false and no room
 * work is done.
 */
namespace Kiv.ClientServer;

using Game.ClientServer;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Halvex.Network;

/// <summary>The room host's per-frame manager: carries out what the centre has sent, then updates every room.</summary>
public sealed class ClientServerManager : GameManager, IGameRoomLogicFactory
{
    public static readonly ClientServerManager single = new();

    private bool _initialized;
    private Func<ServerCore>? _coreFactory;

    public void SetCoreFactory(Func<ServerCore> factory) => _coreFactory = factory;

    public void OnInit()
    {
        ClientServerMode.Initialize();
        if (!ClientServerMode.IsEnabled)
            return;
        LogTools.Process("[ClientServerManager] OnInit");
        ServiceRoomManager.Instance.Initialize();
        ClientServerMode.InitFramework();
        ServiceRoomManager.Instance.SetGameLogicFactory(this);
        _initialized = true;
        // Not awaited, so frames go on while a zone is joined; listeners learn the outcome from
        // OnConnectionChanged.
        _ = ClientServerMode.ConnectAsync();
    }

    public Task OnUpdate()
    {
        if (Project.DamagedContent is { Count: > 0 } damaged)
        {
            // Its matches would differ from those of its clients.
            PlatformLog.Error($"The room host ends: its game files are damaged ({string.Join(", ", damaged)})");
            App.Quit(1);
        }
        if (_initialized)
        {
            // Runs even while the centre is silent, and first, so rooms update with the newest
            // commands applied.
            ClientServerVorlanRoomService.Tick();
            if (ClientServerVorlanRoomService.IsHeard)
                ServiceRoomManager.Instance.UpdateAll(Stage.Clock.RealDelta);
            ServerGameCore.PerfTick();
        }
        return Task.CompletedTask;
    }

    public void OnDestroy()
    {
        if (!_initialized)
            return;
        LogTools.Process("[ClientServerManager] OnDestroy");
        ClientServerMode.Disconnect();
        _initialized = false;
    }

    public IGameRoomLogic? Create(string roomId, RoomInfo? roomInfo, byte[]? matchData)
    {
        // Without a factory there is no core, and null tells the caller that no game can be made.
        if (_coreFactory?.Invoke() is not { } core)
            return null;
        core.OnGameEnd += ServiceRoomManager.Instance.CloseRoom;
        return core;
    }
}
