namespace Kiv.Halvex.Logic;

/// <summary>The pace at which an entity's state arrives: frame numbers and times of the last two updates.</summary>
public struct MessageInfo()
{
    public byte PrevLocal,
        CurrentLocal,
        DiffLocal;

    /// <summary>The sender's frames.</summary>
    public byte Prev,
        Current,
        Diff;
    public byte MinDiff = byte.MaxValue;

    /// <summary>Local milliseconds.</summary>
    public long PrevTime,
        CurrentTime;

    /// <summary>Takes the local and the sender's frame number of the state that was just played.</summary>
    public void Update(byte localFrame, byte senderFrame)
    {
        PrevLocal = CurrentLocal;
        Prev = Current;
        PrevTime = CurrentTime;
        CurrentLocal = localFrame;
        Current = senderFrame;
        CurrentTime = ConnectManager.CenterClient.LocalTimestamp();
        DiffLocal = Between(PrevLocal, CurrentLocal);
        Diff = Between(Prev, Current);
        MinDiff = Math.Min(MinDiff, Diff);
    }

    /// <summary>A counter that wraps skips one number.</summary>
    private static byte Between(byte earlier, byte later) =>
        unchecked((byte)(later - earlier - (later < earlier ? 1 : 0)));
}
