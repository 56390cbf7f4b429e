namespace Kiv.Halvex.Network;

using System.Text;
using Hexmarch;

// For an application that announces and lists devices by itself. Rooms are found by room messages instead.

/// <summary>A device that was seen on the local network.</summary>
public sealed record PeerInfo(string IPAddress, int ExpectedPort, int ActualPort, string ServiceName, DateTime LastSeen)
{
    public string Key => $"{IPAddress}:{ExpectedPort}";

    public override string ToString() => $"{ServiceName} at {IPAddress}:{ActualPort} (expected {ExpectedPort})";
}

public record DiscoveryData(string serverInfo, bool isMaster, string gameState);

/// <summary>Travels as JSON text.</summary>
public sealed record DiscoveryPacket(string serverInfo, bool isMaster, string gameState)
    : DiscoveryData(serverInfo, isMaster, gameState),
        DataPacket
{
    public void Packet(Stream stream)
    {
        var record = Json.Object()
            .With("serverInfo", serverInfo)
            .With("isMaster", isMaster)
            .With("gameState", gameState);
        stream.Write(Encoding.UTF8.GetBytes(record.ToString()));
    }
}
