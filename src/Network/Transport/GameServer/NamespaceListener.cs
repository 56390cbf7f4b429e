namespace Kiv.Halvex.Network;

public interface ErrorListener
{
    /// <summary>An error of the server that belongs to no request.</summary>
    void OnError(string message);
}

/// <summary>
/// The client of one namespace. Events come on the receive thread, everything else on the main thread.
/// </summary>
public interface NamespaceListener : ClientListener, ErrorListener
{
    /// <summary>Returns the reply, for a server that wants one.</summary>
    object?[]? OnEvent(byte eb, object?[] param);
}

/// <summary>What a namespace needs of its carrier.</summary>
public interface DravinProtocol
{
    void AddNamespace(Namespace ns);

    /// <summary>The deadline of a reply to a request that is sent now.</summary>
    long GetTimeout();
    long GetLocalTimestamp();
    void AuthSuccess();

    /// <param name="force">Write now instead of with the next pump pass.</param>
    void Packet(NsData data, Namespace ns, bool force);
}
