namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.Sockets;
using global::Game.Defines;
using Kiv.Halvex;
using Kiv.Halvex.Network;

/// <summary>
/// One device of the local-network test: a process in a network namespace of its own, with the game's own hub and pump
/// and in offline mode. It prints what the test checks.
/// </summary>
internal sealed class LanDevice(string name, LossyNetwork network)
{
    public const string Switch = "--lan-device";
    public const int Frames = 500;
    public const string Greeting = "good luck";
    public static readonly string[] People = ["anna", "ben", "carl"];

    private const int CableIsPulledAt = 100;
    private static readonly TimeSpan Outage = TimeSpan.FromSeconds(5);

    private readonly ConcurrentQueue<string> _heard = [];
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private TimeSpan _lastPump;

    private static IRoomService Rooms => ConnectManager.RoomService;

    public static int Run(string name, string folder)
    {
        ContentFiles.Use();
        var network = new LossyNetwork(folder, device: Array.IndexOf(People, name) + 1, lossPercent: 10);
        new LanDevice(name, network).Play();
        Console.WriteLine($"lost {network.Lost} of {network.Sent}");
        return 0;
    }

    private void Play()
    {
        var isHost = name == People[0];
        // The host's usual port is taken by another program.
        using var squatter = isHost ? new UdpClient(ConnectManager.LocalNetworkPort) : null;
        Console.WriteLine($"offline {Kiv.Halvex.Client.OfflineMode}");
        Peer.Listen(CombinedP2PListener.Instance, _heard);
        ConnectManager.StartP2p();
        Rooms.Init(name, null);
        if (isHost)
            Host();
        else
            Join();
        if (name == People[1])
            Rooms.SendChat(Greeting);

        var device = RoomMatch.Enter(Rooms, name, People, isHost);
        var random = new Random(name.Length);
        TimeSpan? pulledAt = null;
        Until(() =>
        {
            if (name == People[1] && device.Frames.CurrentFrame > CableIsPulledAt)
            {
                pulledAt ??= _clock.Elapsed;
                network.IsUnplugged = _clock.Elapsed < pulledAt + Outage;
            }
            if (random.Next(100) == 0 && device.Frames.CurrentFrame > 0)
                device.March();
            // Slowly while the others load, or the master would begin without them.
            device.Step(device.Frames.CurrentFrame > 0 ? 0.05f : 0.001f);
            // A fast machine plays all frames before a line counts as broken.
            var hasNews = name == People[1] || _heard.Contains($"{People[1]}'s line is broken");
            return hasNews && device.Frames.CurrentFrame > Frames;
        });
        Console.WriteLine($"heard {string.Join(", ", _heard.Where(IsNewsOfAMember))}");
        Console.WriteLine($"states {string.Join(' ', device.States(Frames))}");

        // The test kills the host when it has heard from all, and the members notice.
        Until(() => _heard.Contains("refused: master_loss"));
        Console.WriteLine($"alone {!ConnectManager.RoomRuntime}");
    }

    private void Host()
    {
        Rooms.CreateRoom("island".GetBytes(), People.Length, "1");
        Until(() => Rooms.GetAllClient().Count(client => client.isReady) == People.Length - 1);
        Rooms.StartRoom();
        Until(Rooms.IsRunning);
    }

    private static bool IsNewsOfAMember(string line) => line.Contains("says") || line.Contains("line");

    /// <summary>A search is not repeated by itself, so the player tries again.</summary>
    private void Join()
    {
        while (!_heard.Contains("admitted"))
        {
            _heard.Clear();
            Rooms.RequestAllRooms();
            var searchEnds = _clock.Elapsed + TimeSpan.FromMilliseconds(200);
            Until(() => _clock.Elapsed > searchEnds);
            if (Rooms.GetAllDiscoveredRooms() is not [var room])
                continue;
            Rooms.Join(room.identity!, "1");
            Until(() => !_heard.IsEmpty);
        }
        Console.WriteLine($"joined {Rooms.CurrentRoom!.data.GetString()}");
        Rooms.Ready();
        Until(Rooms.IsRunning);
    }

    private void Until(Func<bool> condition)
    {
        for (; !condition(); Thread.Sleep(1))
        {
            var now = _clock.Elapsed;
            DispatchManager.DM!.Update((float)(now - _lastPump).TotalSeconds);
            _lastPump = now;
            if (now > TimeSpan.FromMinutes(3))
                throw new TimeoutException($"{name} has heard: {string.Join(", ", _heard)}");
        }
    }
}
