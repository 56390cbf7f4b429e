namespace Kiv.Halvex.Network;

/// <summary>A numbered service. It hears of the connection only while its proxy is joined.</summary>
public interface ServiceListener : ClientListener
{
    /// <summary>On the receive thread. False leaves the body unread and asks for <see cref="OnAcceptSync"/>.</summary>
    bool OnAcceptAsync(byte code, MessageReader message);

    /// <summary>On the main thread, with the body as an array.</summary>
    void OnAcceptSync(byte code, object?[]? objects);
}

/// <summary>Hears what becomes of a service's token.</summary>
public interface ServiceAuthPlugin
{
    /// <summary>The token was refused: fetch a new one and hand it to the proxy.</summary>
    void OnAuthRefresh(string reason);
    void OnAuthSuccess();
    void OnAuthWait();
}
