using Hexmarch;
using Hexmarch.Engine;
using project.game.page;

ClientProgram.SinceStart.Start();
Desktop.AttachToConsole();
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

// Windows and macOS do not put the language into the environment.
if (Machine.Language == "" && !options.IsRoomHost)
    Machine.Language = Desktop.PreferredLanguage();
if (StartProblem.OfContent() is { } incomplete)
    return incomplete.Report(mayShowWindow: !options.IsRoomHost);
var unwritable = StartProblem.OfDataFolder();
if (options.IsRoomHost)
{
    LogFile.Start();
    // No match needs what a host saves.
    if (unwritable is not null)
        PlatformLog.Warning(unwritable.English);
    return RoomHostProgram.Run(options.Server);
}
if ((unwritable ?? StartProblem.OfSecondGame()) is { } problem)
    return problem.Report(mayShowWindow: true);

// The game in its window. It ends when the window closes.
using var note = new RunNote();
LogFile.Start();
JitProfile.Start();
var preload = ClientProgram.Preload();
if (!GameWindow.Open("Hexmarch", GameWindow.Size.X, GameWindow.Size.Y))
{
    // A program that ends while another thread reads the fonts crashes.
    preload.Wait();
    return (GameWindow.FoundDisplay ? StartProblem.NoOpenGl : StartProblem.NoDisplay).Report(mayShowWindow: true);
}
ClientProgram.LogTimeSinceStart(ClientProgram.WindowLine);
preload.Wait();
try
{
    ClientProgram.Start(options.Server, options.IsEditor);
}
catch (FileInUseException error)
{
    GameWindow.Close();
    return StartProblem.OfFile(error.Path).Report(mayShowWindow: true);
}
if (note.FoundCrash)
    MainPage.LogOfCrash = LogFile.OldPath;
GameWindow.Run(ClientProgram.Step);
ClientProgram.FinishUpload(() => GameWindow.Turn(ClientProgram.Step, seconds: 0), TimeSpan.FromSeconds(3));
ClientProgram.Stop();
GameWindow.Close();
return App.ExitCode ?? 0;
