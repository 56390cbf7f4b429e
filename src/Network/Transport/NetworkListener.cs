namespace Kiv.Halvex.Network;

/// <summary>Hands the events of a connection to any number of subscribers.</summary>
public class NetworkListener : ClientListener
{
    private readonly HashSet<ClientListener> _added = [];

    public event Action<bool>? OnConnectEvent;
    public event Action<bool>? OnReconnectEvent;
    public event Action? OnDisconnectEvent;
    public event Action? OnReconnectingEvent;

    /// <summary>Reason, milliseconds until the server stops, zone.</summary>
    public event Action<string, long, string>? OnServerShutdownEvent;

    public virtual void OnConnect(bool success) => OnConnectEvent?.Invoke(success);

    public virtual void OnReconnecting() => OnReconnectingEvent?.Invoke();

    public virtual void OnReconnect(bool success) => OnReconnectEvent?.Invoke(success);

    public virtual void OnDisconnect() => OnDisconnectEvent?.Invoke();

    public virtual void OnServerShutdown(string reason, long delayMs, string zone) =>
        OnServerShutdownEvent?.Invoke(reason, delayMs, zone);

    /// <summary>Subscribes a listener to all five events, once however often it is added.</summary>
    public void Add(ClientListener listener)
    {
        lock (_added)
        {
            if (!_added.Add(listener))
                return;
        }
        OnConnectEvent += listener.OnConnect;
        OnReconnectEvent += listener.OnReconnect;
        OnDisconnectEvent += listener.OnDisconnect;
        OnReconnectingEvent += listener.OnReconnecting;
        OnServerShutdownEvent += listener.OnServerShutdown;
    }
}
