namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.Defines;

public class RoomMatchTests
{
    private const int Frames = 3000;
    private static readonly string[] People = ["anna", "ben", "carl", "dora"];

    private readonly BadRoom _room = new();
    private readonly List<Device> _here = [];

    private Device Join(string name, bool thread)
    {
        var seat = _room.Join(name);
        var map = Device.Map<RoomMap>(People, category: "battle");
        // Without a rule for its end the match goes on whoever is beaten.
        map.EndType = "";
        var device = new Device(name, map, core =>
        {
            core.SyncModule.Bind(seat);
            core.SetRoomMode(master: _here.Count == 0, online: true, room: true, waitPlayer: 3);
        }, thread);
        _here.Add(device);
        return device;
    }

    [Theory]
    [InlineData(false)] [InlineData(true)]
    public void PeopleOnABadLinePlayOneMatchWhoeverJoinsLateLiesOrLeaves(bool thread)
    {
        using var log = PlatformLog.Capture();
        var (anna, ben, carl) = (Join("anna", thread), Join("ben", !thread), Join("carl", thread));
        Device? dora = null;
        var luck = new SeededRandom(5);
        var over = false;
        var line = new Thread(() => { while (!Volatile.Read(ref over)) { _room.Deliver(); Thread.Yield(); } }) { IsBackground = true };
        if (thread) line.Start();

        for (var ticks = 0; _here.Exists(device => device.Frames.CurrentFrame <= Frames); ticks++)
        {
            if (ticks == 60_000) Assert.Fail($"stuck at {string.Join(", ", _here.Select(device => device.Frames.CurrentFrame))}\n{string.Join("\n", log.Lines.Where(entry => entry.Level == Severity.Error).Take(20))}");
            _room.Tick();
            if (!thread) _room.Deliver();
            // The opening waits 15 seconds for Dora and begins without her.
            if (dora is null && _room.Relayed.Count > 400) dora = Join("dora", thread);
            if (_here.Contains(anna) && _room.Relayed.Count > 1400)
            {
                _here.Remove(anna);
                _room.ReplaceMaster();
                foreach (var device in _here) device.Core.OnPlayerLeave("anna");
                anna.Core.Destroy();
            }
            if (dora?.Frames.CurrentFrame > 2200 && _here.Contains(carl))
            {
                // Ten pieces of gold that nobody else knows of.
                carl.Frames.BetweenFrames(() => carl.Logic.AddGold(3, 10));
                if (carl.Heard.Contains("client_hash_error"))
                {
                    _here.Remove(carl);
                    foreach (var device in _here) device.Core.OnPlayerLeave("carl");
                    carl.Core.Destroy();
                }
            }
            // Here time runs much faster than in a game: when a frame thread cannot keep up it slows down.
            var slow = _here.Exists(device => _here[0].Frames.Times - device.Frames.CurrentFrame > 60);
            if (slow) Thread.Sleep(0);
            foreach (var device in _here.ToArray())
            {
                if (!slow && luck.Next(0, 100) == 0 && device.Frames.CurrentFrame > 0) device.March();
                device.Step(slow ? 0.001f : luck.Next(0, 60) == 0 ? 0.7f : luck.Next(1, 60) / 1000f);
            }
        }
        Volatile.Write(ref over, true);
        if (thread) line.Join();
        foreach (var device in _here) device.Frames.StopFrameThread();

        Assert.Empty(_room.Refused);
        var errors = log.Lines.Where(entry => entry.Level == Severity.Error).ToList();
        Assert.NotEmpty(errors);
        Assert.All(errors, error => Assert.Matches(@"^\[SYNC_DESYNC\] frame=\d+ client=carl", error.Text));
        Assert.Contains("master", ben.Heard);
        Assert.Equal([0, 0, 1], new[] { ben, dora!, carl }.Select(device => device.Heard.Count(line => line.EndsWith("hash_error"))));
        foreach (var device in _here) Assert.Equal(ben.Hashes.Where(hash => hash.Key <= Frames).OrderBy(hash => hash.Key), device.Hashes.Where(hash => hash.Key <= Frames).OrderBy(hash => hash.Key));
        Assert.All(anna.Hashes.Where(hash => hash.Key < 1390), hash => Assert.Equal(hash.Value, carl.Hashes[hash.Key]));
        Assert.Contains(ben.Heard, line => line == "MoreMove: ");
    }
}
