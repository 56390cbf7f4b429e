using Hexmarch;
using Hexmarch.Engine;

var options = CommandLine.Parse(args);
if (options.Error != "")
{
    Console.Error.WriteLine($"{options.Error} -help lists the switches.");
    return 2;
}
if (options.WantsHelp)
{
    Console.WriteLine(CommandLine.Help);
    return 0;
}

if (options.IsRoomHost)
    return RoomHostProgram.Run(options.Server);

// The game in its window. It ends when the window closes.
if (!GameWindow.Open("Hexmarch", GameWindow.Size.X, GameWindow.Size.Y))
{
    Console.Error.WriteLine("Hexmarch found no screen to open its window on.");
    return 1;
}
ClientProgram.Start(options.Server);
GameWindow.Run(Stage.Step);
ClientProgram.Stop();
GameWindow.Close();
return App.ExitCode ?? 0;
