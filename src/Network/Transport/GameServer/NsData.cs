namespace Kiv.Halvex.Network;

using MessagePack;

public enum DataType : byte
{
    Connect,
    Disconnect,
    Event,
    Ack,
    Error,
    Protocol,
}

/// <summary>One packet of a namespace.</summary>
[MessagePackObject]
public sealed class NsData
{
    [Key(0)]
    public DataType type;

    /// <summary>Ties a reply to its request; 0 when no reply is wanted.</summary>
    [Key(1)]
    public int id;

    /// <summary>The namespace's path: one byte for each step down from the root.</summary>
    [Key(2)]
    public byte[]? nsp;

    [Key(3)]
    public object? data;
}

/// <summary>The packets of one frame.</summary>
public sealed class NsDataArray(NsData[] packets) : DataPacket
{
    public void Packet(Stream stream) => Wire.Encode(stream, packets);
}
