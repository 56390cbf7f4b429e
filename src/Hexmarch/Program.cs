using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

// The game in its window. It ends when the window closes.
if (!GameWindow.Open("Hexmarch", GameWindow.Size.X, GameWindow.Size.Y))
{
    Console.Error.WriteLine("Hexmarch found no screen to open its window on.");
    return 1;
}
Stage.Begin();
GameWindow.ShowStage();
Composition.ClientManagers = [GameSingleManager.single];
GameCenter.Init();
Scenes.Open("Title");
GameWindow.Run(Stage.Step);
Stage.End();
GameWindow.Close();
return App.ExitCode ?? 0;
