/*
 * Runs the development servers on one data folder, or sends one operator command to servers that
 * already run on it. The arguments are first read in pairs, and a command among them decides
 * between the two. A server start tries the port, locks the folder, opens the log, and starts the
 * servers and then the room host. After that a loop does the upkeep until a signal sets the stop
 * event. The exit code is 0 for success, 1 for a failure or a declined command, and 2 for
 * arguments that are not understood.
 */
using System.Data.Common;
using System.Net;
using System.Runtime.InteropServices;
using Game.Defines;
using Hexmarch;
using Hexmarch.Servers;

const int Port = 9100;
const string Usage = """
    usage: Hexmarch.Servers [--listen ADDRESS:PORT] [--tcp PORT] [--data FOLDER] [--room-host PROGRAM]
      --listen     where to listen; 127.0.0.1:9100 unless given. 0.0.0.0 lets other machines in.
      --tcp        lets clients of the centre move from the WebSocket to a TCP link on this port.
      --data       where accounts and maps are kept. A settings.json there replaces the defaults.
      --room-host  plays the ranked matches; the game beside this program unless given.
    While the servers run, with the same --listen and --data:
      --remove NUMBER  says who or which map that is, and asks; then takes away the map, or the player with all that others see.
      --let-in NAME    says who that is, and asks; then prints a new player code for whoever has lost the former one.
      --season NAME    asks, and ends the season: the campaign's boards become last season's, and start empty.
    """;

var listen = new IPEndPoint(IPAddress.Loopback, Port);
var dataFolder = Path.Combine(Machine.DataFolder, "servers");
var hostProgram = Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? "Hexmarch.exe" : "Hexmarch");
string[] command = [];
var sockets = new SocketOptions();
// An option without its value leaves a last chunk of one string, which fits no two-element pattern
// and so ends in the usage text. So does a value that a guard rejects, such as 70000 for --tcp.
foreach (var option in args.Chunk(2))
{
    switch (option)
    {
        case ["--listen", var text] when FindAddress(text) is { } address:
            listen = address;
            break;
        case ["--tcp", var text] when ushort.TryParse(text, out var port):
            sockets = new() { TcpPort = port };
            break;
        case ["--room-host", var program]:
            hostProgram = program;
            break;
        case ["--data", var folder]:
            dataFolder = folder;
            break;
        case [var name, _] when OperatorCommand.All.ContainsKey(name):
            command = option;
            break;
        default:
            Console.Error.WriteLine($"{string.Join(' ', option)} is not understood.\n{Usage}");
            return 2;
    }
}

// Declared before the registrations whose handler sets it, so that it is disposed after them.
using var stop = new ManualResetEventSlim();
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
using var closedTerminal = PosixSignalRegistration.Create(PosixSignal.SIGHUP, Stop);
try
{
    // The running servers hold the port and the lock, so a command has to leave before either is
    // claimed.
    if (command is [var name, var argument])
        return await Order(name, argument);
    // A second start fails here, before it takes the log file from the first.
    OpenConnections.Listen(listen).Dispose();
    // Held until the end. Disposal goes in reverse order: the room host ends first, then the
    // servers and the log, and the folder is released last.
    using var ownData = LockData();
    // Players can make the servers write without end. The console's output may be kept, and only this file has a limit.
    PlatformLog.Sink = static (_, _) => { };
    using var log = new LogFile(dataFolder, olderLogs: 9);
    var options = new ServerOptions(dataFolder)
    {
        Listen = listen,
        Sockets = sockets,
        Settings = ServerSettings.Load(dataFolder),
    };
    // The code shared with the game reads its log settings from there, and logs an error without them.
    ContentFiles.Use(options.ContentFolder);
    using var server = DevelopmentServer.Start(options);
    PlatformLog.Info($"[Servers] version {Machine.Version} listens on {server.EndPoint}");
    var hostData = Path.GetFullPath(Path.Combine(dataFolder, "room-host"));
    Directory.CreateDirectory(hostData);
    // Needs the address and token of the started server. Ended is set only after the constructor
    // has started the process, which loses nothing, since only Revive calls it.
    using var host = File.Exists(hostProgram)
        ? new RoomHostProcess(hostProgram, server.Address, server.ManagerToken, hostData, LogError)
        {
            Ended = server.Centre.EndLostHosts,
        }
        : null;
    if (host is null)
        Console.WriteLine($"There are no ranked matches, since {hostProgram} does not exist.");
    Console.WriteLine($"The development servers are listening on {server.EndPoint}. Ctrl+C stops them.");
    Console.WriteLine($"Their data is in {Path.GetFullPath(dataFolder)}, with their log.txt.");
    var game = Machine.Checkout is null ? "Hexmarch" : "./play";
    foreach (var address in server.Addresses)
        Console.WriteLine($"    {game} -server {address}");
    var garbage = new OldGarbage(TimeProvider.System);
    // Wait returns false after three seconds, which runs the upkeep once, and true as soon as a
    // signal has set the event.
    while (!stop.Wait(TimeSpan.FromSeconds(3)))
    {
        host?.Revive();
        garbage.Tick();
        server.Copies.Tick();
    }
    PlatformLog.Info("[Servers] they are stopped");
    return 0;
}
catch (Exception error) when (error is UnauthorizedAccessException or DbException or Refusal)
{
    var reason = error is Refusal ? "the database cannot be written. Is the disk full?" : error.Message;
    Console.Error.WriteLine($"The servers cannot use the data in {Path.GetFullPath(dataFolder)}: {reason}");
    return 1;
}
catch (Exception error) when (command.Length > 0 && error is HttpRequestException or IOException)
{
    // With a command, an IOException ends here, so the next clause reports one only for a server
    // start.
    Console.Error.WriteLine($"Start the servers first, with the same --listen and --data: {error.Message}");
    return 1;
}
catch (Exception error) when (error is IOException or InvalidDataException)
{
    Console.Error.WriteLine($"The servers cannot start: {error.Message}");
    return 1;
}

// Players of two servers would not see each other, though they share their accounts.
FileStream LockData()
{
    // Nobody else on the computer is to read it: a strong one can find a player code from its hash.
    const UnixFileMode OnlyForUser = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
    // The mode counts only for a folder that this call creates; an existing one keeps its
    // permissions. After the plain call below, it would have no effect.
    if (!OperatingSystem.IsWindows())
        Directory.CreateDirectory(dataFolder, OnlyForUser);
    Directory.CreateDirectory(dataFolder);
    try
    {
        return SafeFile.Lock(Path.Combine(dataFolder, "lock"));
    }
    catch (IOException error)
    {
        throw new IOException($"perhaps other servers use the data in {Path.GetFullPath(dataFolder)}: {error.Message}");
    }
}

// A port alone would be read as an address.
static IPEndPoint? FindAddress(string text)
{
    // For example, 9100 would become 0.0.35.140.
    if (!text.Contains('.') && !text.Contains(':'))
        return null;
    if (IPAddress.TryParse(text, out var address))
        return new(address, Port);
    // A name such as localhost:9100 fails both parsers, and the null makes --listen print the
    // usage.
    return IPEndPoint.TryParse(text, out var endPoint) ? endPoint : null;
}

// GET fetches the question and POST, with the same path, has the command carried out, so the POST
// must wait for the operator's answer.
async Task<int> Order(string name, string argument)
{
    using var http = new HttpClient();
    http.DefaultRequestHeaders.Add("token", Secrets.Read(DevelopmentServer.ManagerTokenIn(dataFolder)));
    // Escaping keeps a name with a slash or a space in one segment of the path: "a/b" becomes
    // "a%2Fb".
    var path = $"{DevelopmentServer.AddressOf(listen)}/system/operator/{name}/{Uri.EscapeDataString(argument)}";
    if (await Send(HttpMethod.Get) is not { } question)
        return 1;
    Console.Write($"{question} (y/n) ");
    // Anything but y or Y declines, even "yes" or the end of the input, and then the POST is not
    // sent.
    if (Console.ReadLine()?.Trim() is not ("y" or "Y") || await Send(HttpMethod.Post) is not { } result)
        return 1;
    Console.WriteLine(result);
    return 0;

    async Task<string?> Send(HttpMethod method)
    {
        using var reply = await http.SendAsync(new(method, $"http://{path}"));
        Json.TryParse(await reply.Content.ReadAsStringAsync(), out var answer);
        // Success is judged by the status in the JSON body, not by that of the HTTP reply. A null
        // result means that the reason has been printed already.
        if (answer["status"].Int == 200)
            return answer["result"].Text;
        var reason = answer["message"].Text;
        Console.Error.WriteLine(
            reason == "AUTH_ERROR" ? "These servers run with another --data." : $"The servers refuse: {reason}"
        );
        return null;
    }
}

// What else a room host writes is in its own log.
static void LogError(Severity level, string line)
{
    // These are the lines from the host's error stream; those from its normal output arrive as
    // Info and are dropped here.
    if (level == Severity.Error)
        PlatformLog.Warning($"[Room host] {line}");
}

void Stop(PosixSignalContext signal)
{
    // Without this the signal would end the process at once, and the room host and the servers
    // would not be disposed.
    signal.Cancel = true;
    stop.Set();
}
