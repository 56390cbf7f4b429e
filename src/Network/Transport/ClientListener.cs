namespace Kiv.Halvex.Network;

/// <summary>What happens to a connection. Calls come on the main thread or on a link's receive thread.</summary>
public interface ClientListener
{
    void OnConnect(bool success);
    void OnReconnecting();
    void OnReconnect(bool success);
    void OnDisconnect();
    void OnServerShutdown(string reason, long delayMs, string zone);
}
