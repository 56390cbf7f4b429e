/*
 * Starts a development server in a temporary folder, points the game and the centre connection at
 * its one address and waits until both stand. Each measured call then pumps once, with a sixtieth
 * of a second as the time passed. The cleanup checks the connections again, since a figure taken
 * after one dropped would not answer the question.
 */
namespace Hexmarch.Bench;

using System.Diagnostics;
using BenchmarkDotNet.Attributes;
using Hexmarch.Servers;
using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;
using Facade = Kiv.Halvex.Client;

/// <summary>What does the pump cost in a frame while both servers are connected and nothing is sent?</summary>
[MemoryDiagnoser]
public class IdleNetworkBenchmark
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("hexmarch");
    private DevelopmentServer _server = null!;

    [GlobalSetup]
    public void Connect()
    {
        LogTools.debug = false;
        _server = DevelopmentServer.Start(new(_folder.FullName));
        Facade.DefaultSettings();
        ConnectManager.ServerSettings = new()
        {
            HostType = HostingOption.OnlineMode,
            GameServerAddress = _server.Address,
            CenterServerAddress = _server.Address,
        };
        ConnectManager.UpdateSetting();
        Facade.Connect();
        VorlanRoomService.Join();
        // This waits without a time limit, so a server that cannot be reached hangs the setup
        // instead of failing it.
        SpinWait.SpinUntil(() => Facade.Connected && ConnectManager.CenterClient.IsConnected);
    }

    [GlobalCleanup]
    public void Close()
    {
        // Must come before the closing below, which ends the connections itself.
        Trace.Assert(Facade.Connected && ConnectManager.CenterClient.IsConnected, "the connections did not last");
        Facade.Close();
        _server.Dispose();
        _folder.Delete(recursive: true);
    }

    [Benchmark]
    public void Frame() => DispatchManager.DM!.Update(1 / 60f);
}
