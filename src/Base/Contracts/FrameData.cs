namespace Kiv.Halvex.Network;

using MessagePack;

/// <summary>One lock-step frame of a match, as the room relays it.</summary>
[MessagePackObject]
public sealed class FrameData : DataPacket
{
    [Key(0)]
    public long frameIndex;

    [Key(1)]
    public byte[] data = [];

    public FrameData() { }

    public FrameData(long frameIndex, byte[] data)
    {
        this.frameIndex = frameIndex;
        this.data = data;
    }

    public void Packet(Stream stream) => MessagePackSerializer.Serialize(stream, this);

    public static FrameData? Unpack(Stream stream) => MessagePackSerializer.Deserialize<FrameData?>(stream);
}
