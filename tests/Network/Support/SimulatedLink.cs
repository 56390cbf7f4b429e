namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>The player's end of a link over a <see cref="SimulatedLine"/>.</summary>
/// <param name="serve">Makes the servers' end of it.</param>
internal sealed class SimulatedLink(SimulatedLine line, Func<SimulatedServerEnd, Link> serve) : ProtocolConn
{
    private const double Patience = 5;

    private byte[] _head = [],
        _frame = [];
    private int _position;
    private bool _isOpen,
        _isClosed;
    private Action? _message,
        _close;
    private SimulatedServerEnd? _server;

    public bool Available { get; set; }
    public bool Writing { get; set; }
    public bool Connected => _isOpen && !_isClosed;

    public void Connect(Action open, Action close, Action<Exception> error)
    {
        _close = close;
        if (line.IsCut)
            line.After(0, () => Fail(new IOException("the line is cut")));
        line.After(Patience, () => Fail(new TimeoutException("the servers did not answer")));
        line.Add(this);
        line.Carry(() => line.Server.Do(BeServed));

        void BeServed()
        {
            if (_isClosed)
                return;
            _server = new(frame => line.Carry(() => Take(frame)), () => line.Carry(End));
            _ = line.Server.Server.Centre.Serve(serve(_server));
            line.Carry(Open);
        }

        void Open()
        {
            if (_isClosed)
                return;
            _isOpen = true;
            open();
        }

        void Fail(Exception why)
        {
            if (!_isOpen && !_isClosed)
                error(why);
        }
    }

    public void Accept(ref byte[] head, Action message)
    {
        _head = head;
        _message = message;
    }

    public void Read(ref byte[] content, int length) => Next(length).CopyTo(content);

    public void Read(MemoryStream buffer, int length, Action finish)
    {
        buffer.Write(Next(length));
        finish();
    }

    public void Release() { }

    public void Write(byte[] content, int length, Action callback)
    {
        if (!Connected)
            return;
        var frame = content[..length];
        line.Carry(() => line.Server.Do(() => _server!.Take(frame)));
        callback();
    }

    public void Refresh() { }

    /// <summary>What was written before still arrives.</summary>
    public void Close()
    {
        if (!_isClosed)
            line.Carry(() => line.Server.Do(() => _server?.End()));
        End();
    }

    /// <summary>Both sides notice at once.</summary>
    public void Break()
    {
        line.Server.Do(() => _server?.End());
        End();
    }

    private void End()
    {
        if (_isClosed)
            return;
        _isClosed = true;
        line.After(0, () => _close?.Invoke());
    }

    private void Take(byte[] frame)
    {
        if (!Connected)
            return;
        _frame = frame;
        _position = 0;
        Next(_head.Length).CopyTo(_head);
        _message!();
    }

    private ReadOnlySpan<byte> Next(int length)
    {
        _position += length;
        return _frame.AsSpan(_position - length, length);
    }
}
