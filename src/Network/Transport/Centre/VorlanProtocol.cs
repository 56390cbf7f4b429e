namespace Kiv.Halvex.Network;

/// <summary>What a service's proxy needs of its carrier: the centre client or the local-network host.</summary>
public interface VorlanProtocol
{
    bool IsConnected { get; }
    bool IsRuning { get; }

    /// <summary>Pings since the last answer.</summary>
    int PP { get; }

    void Connect();
    void SetAuth(string token, byte no);
    void Disconnect(bool force);
    void SendByte(byte no, byte type, ProtocolType kind, bool compress, byte[]? bytes);
    void Send(byte no, byte type, ProtocolType kind, bool compress, DataPacket packet);
}
