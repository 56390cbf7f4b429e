namespace Kiv.Halvex.Network;

using MessagePack;

/// <summary>Names the application to a server after every open. The token is a secret.</summary>
[MessagePackObject]
public sealed class AppPacket(string? appId, string? version, string? token) : DataPacket
{
    [Key(0)]
    public readonly string? appId = appId;

    [Key(1)]
    public readonly string? version = version;

    [Key(2)]
    public readonly string? token = token;

    public static AppPacket? Unpack(Stream stream) => Wire.Decode<AppPacket>(stream);

    public void Packet(Stream stream) => Wire.Encode(stream, this);
}
