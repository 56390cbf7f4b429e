/*
 * Runs a real room host inside the test process and moves it between two zones, each with a server
 * of its own. A player who queues after each switch shows where the host now serves, and a list of
 * connection changes shows that the switches were not taken for a lost centre. Finally the server
 * restarts, and the host must give up the room that the new session doesn't know. The host lives
 * in static state, so StartHost registers its own clean-up.
 */
namespace Hexmarch.Tests;

using System.Net;
using global::Game;
using global::Game.Spaces;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Kiv;
using Kiv.ClientServer;

/// <summary>A room host in this process, since no command line makes it switch zones.</summary>
public sealed class ZoneSwitchTests : ServerTest
{
    [Fact]
    public void AHostStaysInTheZoneThatItSwitchesToAndDropsRoomsThatItsCentreHasForgotten()
    {
        // A player waits for so long for a host.
        Sockets = Sockets with
        {
            BotsAfter = Soon,
            SeatInMatch = TimeSpan.FromSeconds(5),
        };
        // "back" leads to the test's own server, while the second server, started from these
        // options, takes a free port of the loopback address and is where the host begins.
        var options = Server.Options with
        {
            Zones = [new("front"), new("back", Server.Address)],
            Listen = new(IPAddress.Loopback, 0),
        };
        var front = Own(DevelopmentServer.Start(options));
        // The first connection gives true, and each of the two switches adds false and true, which
        // makes the five entries compared below. The refused zone adds none.
        var connections = new List<bool>();
        ClientServerMode.OnConnectionChanged += connections.Add;
        // The real program's quitting rule listens too, so a switch mistaken for a loss would show
        // in the exit code.
        ClientServerMode.OnConnectionChanged += RoomHostProgram.QuitUnlessConnected;
        // These events are static and would outlive the test. Removing connections.Add works
        // because delegates with the same target and method are equal.
        AtEnd(() =>
        {
            ClientServerMode.OnConnectionChanged -= connections.Add;
            ClientServerMode.OnConnectionChanged -= RoomHostProgram.QuitUnlessConnected;
        });
        StartHost(front.Address);
        Until(() => connections.Count > 0);

        foreach (var zone in (string[])["front", "back"])
        {
            var switching = ClientServerMode.SwitchZoneAsync(zone);
            Until(() => switching.IsCompleted);
            Assert.True(switching.IsCompletedSuccessfully && ClientServerMode.IsConnected);

            var player = Connect();
            player.CsVersion = Machine.VersionNumber;
            player.Queue(mapId: "1");
            // Waits for either answer, so that the zone without a host ends with its refusal and
            // not with a timeout.
            Until(() => player.Match is not null || player.Count("no match: no_service") > 0);
            Assert.Equal(zone == "back", player.Match is not null);
        }

        // Allowed before the switch, because the refusal is logged as an error while it runs.
        Errors.Allow("Zone nowhere 不可用");
        var staying = ClientServerMode.SwitchZoneAsync("nowhere");
        Until(() => staying.IsCompleted);
        Assert.Contains(Log.Texts, line => line.Contains("Zone nowhere 不可用"));
        Assert.True(ClientServerMode.IsConnected);
        Assert.Null(App.ExitCode);

        // The host's own disconnects are no loss of the centre.
        Assert.Equal([true, false, true, false, true], connections);
        Assert.DoesNotContain(Log.Texts, line => line.Contains("重连"));

        // Back within the first attempts, so the host reconnects without a refresh, into a new session.
        Assert.Equal(1, ServiceRoomManager.Instance.RoomCount);
        RestartServer(whileDown: () => { });
        Until(() => ServiceRoomManager.Instance.RoomCount == 0);
    }

    private void StartHost(string address)
    {
        // The old values are kept as one tuple and put back at the end, since later tests share
        // these statics.
        var before = (Machine.Headless, Manager.settings.authToken, LogTools.debug);
        Machine.Headless = true;
        Stage.Begin();
        RoomHostProgram.InstallClientRules();
        Manager.settings.authToken = Server.ManagerToken;
        Project.Server = address;
        new SceneObject("Server").Add<ServerSpace>();
        // The host has no loop of its own here; it advances by one small step each time the pumps
        // run.
        Pumps.Add(() => Stage.Step(0.008f));
        AtEnd(() =>
        {
            Stage.End();
            Project.Shutdown();
            Global.IsServerMode = false;
            (Machine.Headless, Manager.settings.authToken, LogTools.debug) = before;
        });
    }
}
