namespace Kiv.Halvex.Network;

using MessagePack;

/// <summary>
/// The envelope of a room message or a frame on its way to the centre. Nothing from the centre is wrapped.
/// </summary>
[MessagePackObject]
public sealed class P2PPacket(byte action, byte[]? data) : DataPacket
{
    /// <summary>The <see cref="RoomTarget"/>.</summary>
    [Key(0)]
    public readonly byte action = action;

    [Key(1)]
    public readonly byte[]? data = data;

    public static P2PPacket? Unpack(Stream stream) => Wire.Decode<P2PPacket>(stream);

    public object? Object() => data is null ? null : Wire.Decode<object>(data);

    public string String() => Items.TextOf(Object());

    public object?[]? Array() => data is null ? null : Wire.Decode<object?[]>(data);

    public void Packet(Stream stream) => Wire.Encode(stream, this);
}
