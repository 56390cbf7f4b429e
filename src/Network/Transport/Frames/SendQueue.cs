namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>
/// The messages that wait for one link. They leave in order, one at a time, from whichever thread finds the link idle.
/// The chain is a loop: a link that confirms a write at once would overflow the stack of a chain of callbacks.
/// </summary>
internal sealed class SendQueue
{
    private readonly ConcurrentQueue<MessageWriter> _queue = [];
    private readonly ProtocolConn _conn;
    private readonly Action<long>? _sent;
    private readonly Action _confirm;
    private MessageWriter? _inFlight;
    private bool _isRunning;

    /// <summary>
    /// Set by whichever comes first, the return of a write or its confirmation. The second one goes on.
    /// </summary>
    private bool _halfDone;

    public SendQueue(ProtocolConn conn, Action<long>? sent = null)
    {
        _conn = conn;
        _sent = sent;
        _confirm = OnConfirmed;
    }

    public int Count => _queue.Count;

    public void Add(MessageWriter message)
    {
        _queue.Enqueue(message);
        if (TryStart())
            Run();
    }

    private bool TryStart()
    {
        if (_queue.IsEmpty || !_conn.Connected || Interlocked.Exchange(ref _isRunning, true))
            return false;
        _conn.Writing = true;
        return true;
    }

    private void Run()
    {
        do
        {
            while (_queue.TryDequeue(out _inFlight))
            {
                if (!WriteInline(_inFlight))
                    return;
                _inFlight.Close();
            }
            _conn.Writing = false;
            Interlocked.Exchange(ref _isRunning, false);
        } while (TryStart());
    }

    /// <summary>False while the write is under way: its confirmation continues the chain.</summary>
    private bool WriteInline(MessageWriter message)
    {
        byte[] frame;
        int length;
        try
        {
            if (!message.TryBuild(out frame, out length))
                return true;
        }
        catch (Exception error)
        {
            NetworkLog.Caught($"[ SOCKET ] the body of frame {message.code} could not be written", error);
            return true;
        }
        _sent?.Invoke(length);
        _halfDone = false;
        _conn.Write(frame, length, _confirm);
        return Interlocked.Exchange(ref _halfDone, true);
    }

    private void OnConfirmed()
    {
        if (!Interlocked.Exchange(ref _halfDone, true))
            return;
        _inFlight!.Close();
        Run();
    }
}
