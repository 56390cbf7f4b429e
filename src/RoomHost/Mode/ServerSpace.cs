namespace Game.Spaces;

using Game.ClientServer;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.ClientServer;

/// <summary>The only component of a room host's scene. It puts the process into server mode and starts the game centre.</summary>
public sealed class ServerSpace : Component
{
    protected override void WhenCreated()
    {
        Global.IsServerMode = true;
        Composition.Connect();
        Project.ApplyServerAddress();
        LogTools.Process("[ServerSpace] Awake, Env={0}, Domain={1}", [Manager.Env, Manager.Domain]);

        ClientServerManager.single.SetCoreFactory(() => new ServerGameCore());
        Composition.ServerManagers = [ClientServerManager.single];
        GameCenter.Init();
        LogTools.Process("[ServerSpace] GameCenter.Init done");
    }
}
