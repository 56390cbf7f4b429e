namespace Kiv.Halvex.Network;

/// <summary>A record that can be the body of a network frame.</summary>
public interface DataPacket
{
    void Packet(Stream stream);
}
