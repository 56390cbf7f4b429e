namespace Hexmarch.Servers;

using System.Threading.Channels;

public abstract partial class SocketService<TSession>
{
    /// <summary>
    /// Reads what a client says on one link. Each frame waits for a turn of its address, and whoever sends or asks for much has to wait with
    /// the next one. So a flood keeps only its sender waiting.
    /// </summary>
    private sealed class LinkReader(SocketService<TSession> service, Link link)
    {
        /// <summary>What a frame counts at least, also one that the servers send.</summary>
        private const int SmallFrame = 1 << 10;

        /// <summary>A room has 64 KB.</summary>
        private const int LargestFrame = 128 << 10;

        private readonly Allowance _traffic = service.Options.Sockets.TrafficOfALink.ForOne();

        /// <summary>Those of a room host that wait for their turn.</summary>
        private readonly Channel<Frame> _trusted = Channel.CreateUnbounded<Frame>();
        private Task _answers = Task.CompletedTask;

        private int LongestBody => service.IsTrusted(link) ? Frame.Cap : LargestFrame;

        /// <summary>Ends with the link.</summary>
        public async Task ReadAll()
        {
            var handling = HandleTrusted();
            await link.Run(service.HasBody, () => LongestBody, Receive);
            _trusted.Writer.Complete();
            await handling;
        }

        private Task<TimeSpan> Receive(Frame packed) =>
            service.IsTrusted(link) && _trusted.Writer.TryWrite(packed) ? Task.FromResult(TimeSpan.Zero) : Take(packed);

        /// <summary>
        /// All matches of a room host come on one link, and would fall behind if each of their frames waited for one of a flood. So all that
        /// have arrived have one turn together.
        /// </summary>
        private async Task HandleTrusted()
        {
            while (await _trusted.Reader.WaitToReadAsync())
            {
                await service._turns.Take(
                    link.Address,
                    () =>
                    {
                        while (_trusted.Reader.TryRead(out var packed))
                            Handle(packed);
                    }
                );
                await AnswerAll(link.Session!);
            }
        }

        /// <summary>Returns how long to wait with the next frame.</summary>
        private async Task<TimeSpan> Take(Frame packed)
        {
            // A client that comes back on a new link has been sent much before, and must not wait for that.
            var knownSession = link.Session;
            var sentBefore = knownSession?.Sent ?? 0;
            var size = await service._turns.Take(link.Address, () => Handle(packed));
            if (link.Session is { Questions.IsEmpty: false } session)
                _answers = AnswerAll(session);
            if (!service.ReadsOn(link))
                await _answers;
            size += (knownSession?.Sent ?? 0) - sentBefore;
            return service.IsTrusted(link) ? TimeSpan.Zero : Pay(size);
        }

        private TimeSpan Pay(long size)
        {
            var pause = _traffic.Spend(service.Options.Time.GetSeconds(), size);
            // Each takes a turn, and a home line carries 140,000 pings a second over hundreds of links.
            var pauseOfAddress = service._spent.Spend(
                service.Options.Sockets.TrafficOfAnAddress,
                link.Address,
                SmallFrame
            );
            return pause > pauseOfAddress ? pause : pauseOfAddress;
        }

        private async Task AnswerAll(Session session)
        {
            await session.Answering.WaitAsync();
            try
            {
                while (session.Questions.TryDequeue(out var question))
                {
                    Action? use = null;
                    await service._databaseTurns.Take(link.Address, () => service.Guarded(() => use = question()));
                    // Whoever waits for the lock has the only turn, so nothing long may take it outside of these turns.
                    if (use is not null)
                        await service._turns.Take(link.Address, () => service.Locked(use));
                }
            }
            finally
            {
                session.Answering.Release();
            }
        }

        /// <summary>
        /// Returns what it counts: the full length, since a million small numbers travel as 50 KB, and each client that it reaches, since
        /// each is a write to a socket under the lock.
        /// </summary>
        private long Handle(Frame packed)
        {
            long size = Frame.Cap;
            service.Guarded(() =>
            {
                // It is unpacked outside the lock.
                var frame = packed.Expanded(LongestBody);
                size = Math.Max(frame.Body.Length, SmallFrame);
                service.Locked(() =>
                {
                    var sentBefore = service._framesSent;
                    service.Guarded(() => service.HandleFrame(link, frame));
                    size += (service._framesSent - sentBefore) * SmallFrame;
                });
            });
            return size;
        }
    }
}
