namespace Kiv.Halvex.Network;

using System.Diagnostics.CodeAnalysis;
using MessagePack;

/// <summary>
/// The body of every room message but a frame. What the fields mean depends on its kind and sub-kind.
/// </summary>
[MessagePackObject]
public sealed class RoomMessage : DataPacket
{
    [SerializationConstructor]
    public RoomMessage() { }

    public RoomMessage(byte[]? data, bool state, string? clientId, byte subType = 0)
    {
        this.data = data;
        this.state = state;
        this.clientId = clientId;
        this.subType = subType;
    }

    [Key(0), AllowNull]
    public byte[] data
    {
        get;
        set => field = value ?? [];
    } = [];

    [Key(1)]
    public bool state { get; set; }

    [Key(2), AllowNull]
    public string clientId
    {
        get;
        set => field = value ?? "";
    } = "";

    [Key(3)]
    public byte subType { get; set; }

    /// <summary>A message whose data is the MessagePack of a value.</summary>
    public static RoomMessage Of<T>(T value, string? clientId) => new(Wire.Encode(value), false, clientId);

    public static RoomMessage? Unpack(Stream stream) => Wire.Decode<RoomMessage>(stream);

    public object? Object() => Wire.Decode<object>(data);

    public string String() => Items.TextOf(Object());

    public object?[]? Array() => Wire.Decode<object?[]>(data);

    public void Packet(Stream stream) => Wire.Encode(stream, this);
}
