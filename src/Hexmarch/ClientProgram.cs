namespace Hexmarch;

using Game.Managers;
using Hexmarch.Engine;
using Kiv;

/// <summary>Puts the game together in an open window. The program and the tests that play it both start here.</summary>
public static class ClientProgram
{
    private const string FirstScene = "Ready";

    /// <param name="server">"HOST:PORT"; empty for the server of "settings.json", or none.</param>
    public static void Start(string server)
    {
        Stage.Begin();
        GameWindow.ShowStage();
        Composition.ClientManagers = [GameSingleManager.single];
        BaseUISpace.StartUp = new SceneStartUp();
        Project.Server = server;
        Project.Init(FirstScene);
        Scenes.Open(FirstScene);
    }

    public static void Stop()
    {
        Stage.End();
        GameSingleManager.single.Logout();
        Project.Shutdown();
    }
}
