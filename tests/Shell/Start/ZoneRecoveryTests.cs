/*
 * Handles a server shutdown twice against a development server and checks which address each
 * connection is given afterwards. Each round empties the mapping, reports the shutdown of the
 * server's first zone and waits for a new domain map before it asks for addresses. The settings it
 * swaps in are static and outlive the test, so the finally block puts them back.
 */
namespace Hexmarch.Tests;

using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Halvex;

public sealed class ZoneRecoveryTests : ShellTest
{
    [Fact]
    public void AfterARecoveryTheCentreIsDialledByItsWebSocketAndTheGameServerAsBefore()
    {
        // Port 0 lets the system choose a free port, so the hub reads the real one from the
        // running server.
        using var server = DevelopmentServer.Start(new(Folder.At("servers")) { Sockets = new() { TcpPort = 0 } });
        using var hub = new OnlineHub(server.EndPoint.Port);
        var centre = ConnectManager.ServerSettings!.CenterServerAddress = "centre.invalid";
        var before = ZoneLatencyService.Settings;
        ZoneLatencyService.Settings = new() { Key = server.Options.Settings.ZoneKey };
        ServerAddress.Use(server.Address);
        try
        {
            // Twice, since the first recovery must not change what the second one maps.
            for (var recovery = 0; recovery < 2; recovery++)
            {
                // The wait below needs an empty map, or it could end at once on what the previous
                // round left.
                ZoneLatencyService.ClearMapping();
                Project.HandleServerShutdown("", 0, server.Options.Zones[0].Id);
                OnlineShellTest.Until(() => ZoneLatencyService.DomainUriMap?.Count > 0);
                Assert.Equal($"ws://{centre}", ConnectManager.CenterServerAddress);
                Assert.Equal(
                    $"ws://{server.Address}/vorlan.socket",
                    GameCenter.single.GetAddress(new($"ws://{centre}/vorlan.socket"))?.ToString()
                );
                // Null means that no mapping applies to the game server's address.
                Assert.Null(GameCenter.single.GetAddress(new($"{ConnectManager.GameServerAddress}/dravin.socket")));
            }
        }
        finally
        {
            ServerAddress.Clear();
            ZoneLatencyService.Settings = before;
            ZoneLatencyService.ClearMapping();
        }
    }
}
