namespace Hexmarch.Tests;

using Core;
using MessagePack;

public class LockstepTests
{
    private const int Frames = 3000;
    private const int MasterLeavesAt = 1400;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void PeersStayInSyncThroughPacketLossAMasterSwitchAndALateJoin(bool threads)
    {
        using var log = new LogCapture();
        var room = new BadRoom();
        var master = new Peer(room, 0, master: true, threads) { Expected = 2 };
        List<Peer> clients = [new(room, 1, false, !threads), new(room, 2, false, threads)];
        var random = new SeededRandom(11);

        var over = false;
        // With frame threads the network has its own thread too, as in the real game.
        var network = new Thread(() =>
        {
            while (!Volatile.Read(ref over))
            {
                room.Deliver();
                Thread.Yield();
            }
        })
        {
            IsBackground = true,
        };
        if (threads)
            network.Start();

        var ticks = 0;
        var masterHere = true;
        while (clients.Count < 3 || clients.Exists(client => client.Frames.CurrentFrame <= Frames))
        {
            Assert.True(
                ticks++ < 1_000_000,
                $"stuck at {string.Join(", ", clients.Select(client => client.Frames.CurrentFrame))}\n{string.Join("\n", log.Texts.Take(20))}"
            );
            room.Tick();
            if (!threads)
                room.Deliver();

            if (masterHere && room.Relayed.Count > MasterLeavesAt)
            {
                masterHere = false;
                room.ReplaceMaster();
                master.Destroy();
            }
            if (clients.Count == 2 && room.Relayed.Count > 500)
            {
                clients.Add(new(room, 3, false, threads));
                clients[2].Sync.Send(SyncMessageType.Check, null);
            }
            // Time runs thousands of times faster than in a game, so slow it down when the threads fall behind.
            var produced = (masterHere ? master : clients[0]).Frames.Times;
            var slow = threads && clients.Exists(client => produced - client.Frames.CurrentFrame > 100);
            if (slow)
                Thread.Sleep(0);
            foreach (var peer in clients.Prepend(master))
            {
                if (peer == master && !masterHere)
                    continue;
                if (random.Next(0, 10) == 0)
                    peer.Command(random.Next(1, 100_000));
                // Mostly smooth, now and then a stall of several frames.
                if (slow)
                    peer.Step(0.001f);
                else
                    peer.Step(random.Next(0, 40) == 0 ? 0.9f : random.Next(1, 60) / 1000f);
            }
        }
        Volatile.Write(ref over, true);
        if (threads)
            network.Join();
        foreach (var client in clients)
            client.Frames.StopFrameThread();

        Assert.Empty(room.Refused);
        Assert.DoesNotContain(log.Lines, network => network.Text.StartsWith("[FrameModule]", StringComparison.Ordinal));
        var hashes = clients[0].Rules.Hashes.Take(Frames / 10 + 1).ToList();
        Assert.Equal(Frames / 10 + 1, hashes.Distinct().Count());
        Assert.Equal(master.Rules.Hashes.Take(MasterLeavesAt / 10), hashes.Take(MasterLeavesAt / 10));
        foreach (var client in clients)
        {
            Assert.Equal(hashes, client.Rules.Hashes.Take(hashes.Count));
            var record = client
                .Record.GetData()
                .Take(Frames)
                .Select(frame => Convert.ToHexString(MessagePackSerializer.Serialize(frame)));
            Assert.Equal(room.Relayed.Take(Frames).Select(Convert.ToHexString), record);
        }
    }
}
