namespace Hexmarch.Tests;

using global::Game.ClientServer;
using global::Game.Defines;
using Hexmarch.Engine;
using Kiv;
using Kiv.ClientServer;

/// <summary>Makes this process a room host with the game's tables and rules, for tests and benchmarks.</summary>
public static class HostSetUp
{
    public static void Begin(Func<ServerGameCore> newCore)
    {
        Stage.Begin();
        ContentFiles.Use();
        // Rooms name their maps in the language that it knows.
        GameCenter.Init();
        while (GameCoreManager.single.GameDefineModule is null || GameCoreManager.single.GetMatchMapList().Count == 0)
            Stage.Step(0.2f);
        RoomHostProgram.InstallClientRules();
        ClientServerManager.single.SetCoreFactory(newCore);
        ServiceRoomManager.Instance.SetGameLogicFactory(ClientServerManager.single);
    }
}
