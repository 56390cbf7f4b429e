namespace Kiv.Halvex.Network;

/// <summary>A listening socket that produces links.</summary>
public interface ProtocolServer
{
    void Close();
    void Disconnect(ProtocolConn conn);

    /// <summary>Once a pump pass.</summary>
    void Refresh();

    /// <summary>Stops taking frames from strangers; false when the listener cannot do that.</summary>
    bool Pause();
    bool Resume();
}
