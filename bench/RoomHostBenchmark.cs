namespace Hexmarch.Bench;

using System.Text;
using BenchmarkDotNet.Attributes;
using global::Game.ClientServer;
using Hexmarch.Engine;
using Hexmarch.Tests;
using Kiv;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

/// <summary>
/// What does a second of play cost a room host with 50 and with 500 rooms? Each room is a duel of two bots, two minutes in.
/// The set-up also prints the memory of a room and how late frames leave in real time. No sockets are involved.
/// </summary>
public class RoomHostBenchmark
{
    private const float Pass = 0.008f;
    private const float FrameTime = 0.2f;
    private const double Megabyte = 1 << 20;

    private static readonly ServiceRoomManager Host = ServiceRoomManager.Instance;
    private long _memoryAtStart;

    [Params(50, 500)]
    public int Rooms { get; set; }

    [GlobalSetup]
    public void OpenRooms()
    {
        LogTools.debug = false;
        PlatformLog.Sink = (_, _) => { };
        HostSetUp.Begin(() => new ServerGameCore());
        Host.SendMessageCallback = _ => { };
        _memoryAtStart = GC.GetTotalMemory(forceFullCollection: true);

        // Rooms start at different moments, so their frames are spread over the 200 ms.
        for (var i = 0; i < Rooms; i++)
        {
            Open($"room{i}");
            Host.UpdateAll(Pass);
        }
        // Long passes would end the wait for clients or the countdown of many rooms at once, and those would stay in step.
        for (var seconds = 0f; seconds < 25; seconds += Pass)
            Host.UpdateAll(Pass);
        for (var seconds = 25f; seconds < 140; seconds += FrameTime)
            Host.UpdateAll(FrameTime);

        Console.WriteLine(HostLoop.MeasureBareLoop());
        var memory = (GC.GetTotalMemory(forceFullCollection: true) - _memoryAtStart) / Megabyte;
        Console.WriteLine(
            $"// {Rooms} rooms: {memory / Rooms:F2} MB a room, 99 % of frames at most {Lateness():F1} ms late"
        );
    }

    [GlobalCleanup]
    public void CloseRooms()
    {
        Host.Clear();
        Stage.End();
        var left = (GC.GetTotalMemory(forceFullCollection: true) - _memoryAtStart) / Megabyte;
        Console.WriteLine($"// {Rooms} rooms: {left:F1} MB left after they were closed");
    }

    [Benchmark]
    public void OneSecond()
    {
        for (var seconds = 0f; seconds < 1; seconds += Pass)
            Host.UpdateAll(Pass);
    }

    private static void Open(string id)
    {
        var bot = Encoding.UTF8.GetBytes("""{"isBot":true}""");
        object?[] players = [new object?[] { "one", 0L, bot }, new object?[] { "two", 0L, bot }];
        var request = new RoomInfo(2, "1", Encoding.UTF8.GetBytes("""{"mapId":"1","mode":"match"}"""));
        Host.JoinRoom(id, request, Wire.Encode<object?[]>([id, players]));
        Host.GetRunner(id)!.OnGameStarted();
    }

    /// <summary>A frame is late by at most the time since the start of the pass before the one that sends it.</summary>
    private static double Lateness()
    {
        var delays = new List<double>();
        var loop = new HostLoop(seconds =>
        {
            Host.UpdateAll(seconds);
            ServerGameCore.PerfTick();
        });
        Host.SendMessageCallback = message =>
        {
            if (message.Event == (int)RoomType.Frame)
                delays.Add(loop.Lateness);
        };
        Console.WriteLine($"// 10 s: {loop.Run(seconds: 10)}, {delays.Count} frames");
        Host.SendMessageCallback = _ => { };
        return HostLoop.Percentile99(delays);
    }
}
