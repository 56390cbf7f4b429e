namespace Hexmarch.Servers;

using System.Buffers;
using System.IO.Pipelines;

/// <summary>
/// A connection that is read no faster than its address may send. What never becomes a request or a frame, such as the pings of a
/// WebSocket, waits for no turn, and a flood of it would keep the processor from all others.
/// </summary>
/// <param name="spend">Returns how long the address has to wait after so many bytes.</param>
internal sealed class PacedInput(IDuplexPipe connection, Func<long, TimeSpan> spend) : PipeReader, IDuplexPipe
{
    /// <summary>
    /// What each read counts at least. A home line carries 140,000 pings a second that come one by one, and each costs as much as hundreds
    /// of bytes that come together.
    /// </summary>
    private const int SmallRead = 256;

    private ReadOnlySequence<byte> _read;

    public PipeReader Input => this;
    public PipeWriter Output => connection.Output;

    public override async ValueTask<ReadResult> ReadAsync(CancellationToken cancellationToken = default)
    {
        if (spend(0) is var pause && pause > TimeSpan.Zero)
            await Task.Delay(pause, cancellationToken);
        var result = await connection.Input.ReadAsync(cancellationToken);
        _read = result.Buffer;
        return result;
    }

    public override bool TryRead(out ReadResult result)
    {
        var isRead = connection.Input.TryRead(out result);
        _read = result.Buffer;
        return isRead;
    }

    public override void AdvanceTo(SequencePosition consumed) => AdvanceTo(consumed, consumed);

    public override void AdvanceTo(SequencePosition consumed, SequencePosition examined)
    {
        spend(Math.Max(_read.Slice(0, consumed).Length, SmallRead));
        _read = default;
        connection.Input.AdvanceTo(consumed, examined);
    }

    public override void CancelPendingRead() => connection.Input.CancelPendingRead();

    public override void Complete(Exception? exception = null) => connection.Input.Complete(exception);
}
