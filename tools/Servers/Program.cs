using System.Data.Common;
using System.Net;
using System.Runtime.InteropServices;
using Game.Defines;
using Hexmarch;
using Hexmarch.Servers;

const string Usage = """
    usage: ./serve [--listen ADDRESS:PORT] [--tcp PORT] [--data FOLDER] [--season NAME] [--remove PLAYER]
      --listen  where to listen; 127.0.0.1:9100 unless given. 0.0.0.0:9100 lets other machines in.
      --tcp     lets clients of the centre move from the WebSocket to a TCP link on this port.
      --data    where accounts and maps are kept; out/servers unless given. A settings.json there replaces the defaults.
      --season  a new name ends the season: the campaign's boards become last season's, and start empty.
      --remove  says who has this id, and asks; then takes away that player, and all that others see of them. The servers run on.
    """;

var listen = new IPEndPoint(IPAddress.Loopback, 9100);
var dataFolder = Path.Combine("out", "servers");
string? hostProgram = null;
string? season = null;
string? removed = null;
var sockets = new SocketOptions();
foreach (var option in args.Chunk(2))
{
    switch (option)
    {
        case ["--listen", var text] when IPEndPoint.TryParse(text, out var endPoint):
            listen = endPoint;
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
        case ["--season", var name]:
            season = name;
            break;
        case ["--remove", var player]:
            removed = player;
            break;
        default:
            Console.Error.WriteLine(Usage);
            return 2;
    }
}

using var stop = new ManualResetEventSlim();
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
try
{
    if (removed is not null)
        return await AskToRemove(removed);
    // A second start fails here, before it takes the log file from the first.
    OpenConnections.Listen(listen).Dispose();
    using var ownData = LockData();
    // Players can make the servers write without end. The console's output may be kept, and only this file has a limit.
    PlatformLog.Sink = static (_, _) => { };
    using var log = new LogFile(dataFolder);
    var options = new ServerOptions(dataFolder)
    {
        Listen = listen,
        Sockets = sockets,
        Settings = ServerSettings.Load(dataFolder),
    };
    // The code shared with the game reads its log settings from there, and logs an error without them.
    ContentFiles.Use(options.ContentFolder);
    using var server = DevelopmentServer.Start(options);
    if (season is not null)
        server.Leaderboards.BeginSeason(season);
    var hostData = Path.GetFullPath(Path.Combine(dataFolder, "room-host"));
    Directory.CreateDirectory(hostData);
    using var host = hostProgram is null
        ? null
        : new RoomHostProcess(hostProgram, server.Address, options.Settings.ManagerToken, hostData, PlatformLog.Info)
        {
            Ended = server.Centre.EndLostHosts,
        };
    Console.WriteLine($"The development servers are listening on {server.EndPoint}. Ctrl+C stops them.");
    Console.WriteLine($"Their data is in {Path.GetFullPath(dataFolder)}, with their log.txt.");
    foreach (var address in server.Addresses)
        Console.WriteLine($"    ./play -server {address}");
    var garbage = new OldGarbage(TimeProvider.System);
    while (!stop.Wait(TimeSpan.FromSeconds(3)))
    {
        host?.Revive();
        garbage.Tick();
    }
    return 0;
}
catch (Exception error) when (error is UnauthorizedAccessException or DbException)
{
    Console.Error.WriteLine($"The servers cannot use the data in {Path.GetFullPath(dataFolder)}: {error.Message}");
    return 1;
}
catch (HttpRequestException error)
{
    Console.Error.WriteLine($"Start the servers first: {error.Message}");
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
    Directory.CreateDirectory(dataFolder);
    try
    {
        return new(Path.Combine(dataFolder, "lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
    }
    catch (IOException)
    {
        throw new IOException($"other servers use the data in {Path.GetFullPath(dataFolder)}");
    }
}

// The servers do it themselves: only one program may use their data, and what the player is doing ends too.
async Task<int> AskToRemove(string playerId)
{
    using var http = new HttpClient();
    http.DefaultRequestHeaders.Add("token", ServerSettings.Load(dataFolder).ManagerToken);
    var path = $"{DevelopmentServer.AddressOf(listen)}/system/player/{Uri.EscapeDataString(playerId)}";
    if (await Ask(HttpMethod.Get) is not { } player)
        return 1;
    var who = $"{player["name"].Text} ({playerId})";
    Console.Write(
        $"{who} has {player["maps"].Int} maps in the workshop. Nothing of this player can be brought back. Remove? (y/n) "
    );
    if (Console.ReadLine()?.Trim() is not ("y" or "Y") || await Ask(HttpMethod.Delete) is null)
        return 1;
    Console.WriteLine($"{who} is gone, with all that others saw of them.");
    return 0;

    async Task<Json?> Ask(HttpMethod method)
    {
        using var reply = await http.SendAsync(new(method, $"http://{path}"));
        Json.TryParse(await reply.Content.ReadAsStringAsync(), out var answer);
        if (answer["status"].Int == 200)
            return answer["result"];
        Console.Error.WriteLine($"The servers have not removed player {playerId}: {answer["message"].Text}");
        return null;
    }
}

void Stop(PosixSignalContext signal)
{
    signal.Cancel = true;
    stop.Set();
}
