namespace Kiv.Halvex.Network;

using MessagePack;

/// <summary>The centre announces that it will stop.</summary>
[MessagePackObject]
public sealed class ShutdownPacket
{
    [Key(0)]
    public string? reason;

    [Key(1)]
    public long delayMs;

    [Key(2)]
    public string? zone;
}
