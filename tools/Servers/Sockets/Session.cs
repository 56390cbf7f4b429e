namespace Hexmarch.Servers;

using System.Collections.Concurrent;
using System.Security.Cryptography;

/// <summary>One client's connection. It outlives its links: a client that presents the id takes it up again.</summary>
public abstract class Session
{
    private const int MostWaitingFrames = 4096,
        MostWaitingBytes = 1 << 20;

    private readonly Queue<byte[]> _waiting = [];
    private int _waitingBytes;

    /// <summary>A secret: whoever has it is this client.</summary>
    public string Id { get; } = RandomNumberGenerator.GetHexString(32, lowercase: true);
    public List<Link> Links { get; } = [];

    /// <summary>
    /// What the latest frames ask, each in a turn of its own since most need the database. What to do with the answer gets another turn,
    /// under the service's lock.
    /// </summary>
    public ConcurrentQueue<Func<Action?>> Questions { get; } = [];

    /// <summary>Held while they are answered, so that they keep their order also when the client comes back on a new link.</summary>
    public SemaphoreSlim Answering { get; } = new(1);

    /// <summary>
    /// All messages go on this one link, so that they keep their order. Null while the client is away.
    /// </summary>
    public Link? Carrier { get; private set; }

    /// <summary>Where the client is, or was last.</summary>
    public string Address { get; private set; } = "";

    /// <summary>When the last link was lost.</summary>
    public DateTimeOffset AwaySince { get; set; }

    /// <summary>All bytes that this client was ever sent.</summary>
    public long Sent { get; private set; }

    /// <summary>The size of all that is kept until the client has read it.</summary>
    public virtual long Unread => _waitingBytes + Links.Sum(link => link.Backlog);

    public void Send(Frame frame) => Send(frame.ToBytes());

    /// <summary>Without a link, the frame waits for the next one.</summary>
    public void Send(byte[] frame)
    {
        Sent += frame.Length;
        if (Carrier is not null)
            Carrier.Send(frame);
        else if (_waiting.Count < MostWaitingFrames && _waitingBytes + Link.SizeOf(frame) <= MostWaitingBytes)
            Keep(frame);
    }

    public void CarryOn(Link? link)
    {
        Carrier = link;
        if (link is null)
            return;
        Address = link.Address;
        while (_waiting.TryDequeue(out var frame))
            link.Send(frame);
        _waitingBytes = 0;
    }

    private void Keep(byte[] frame)
    {
        _waiting.Enqueue(frame);
        _waitingBytes += Link.SizeOf(frame);
    }
}
