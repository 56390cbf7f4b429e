namespace Kiv.Halvex.Network;

public enum ProtocolType : byte
{
    /// <summary>TCP.</summary>
    Default,

    /// <summary>KCP over UDP.</summary>
    Speed,

    /// <summary>WebSocket.</summary>
    Safe,
}

/// <summary>
/// One link that carries frames. Its owner calls <see cref="Accept"/>, then <see cref="Connect"/>. For each header the
/// owner pulls length and body and then calls <see cref="Release"/>. A link is opened once and reports its close once.
/// </summary>
public interface ProtocolConn
{
    /// <summary>The owner's mark that the other side has confirmed the link.</summary>
    bool Available { get; set; }

    /// <summary>The owner's mark that a write is under way.</summary>
    bool Writing { get; set; }
    bool Connected { get; }

    void Connect(Action open, Action close, Action<Exception> error);

    /// <summary>
    /// <paramref name="message"/> is called each time a header has arrived in <paramref name="head"/>.
    /// </summary>
    void Accept(ref byte[] head, Action message);

    /// <summary>Reads at once; throws when the bytes do not come.</summary>
    void Read(ref byte[] content, int length);

    /// <summary>Appends exactly so many bytes and then calls back, possibly later and on another thread.</summary>
    void Read(MemoryStream buffer, int length, Action finish);

    void Release();

    /// <summary>Sends one frame and calls back when the next may follow. A closed link does not call back.</summary>
    void Write(byte[] content, int length, Action callback);

    /// <summary>Once a pump pass.</summary>
    void Refresh();

    void Close();
}
