namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>
/// The client of one namespace of the game server. Notices and successful replies come on the receive thread; errors,
/// timeouts and connection events on the main thread.
/// </summary>
public abstract class NamespaceClient(byte number) : NetworkListener, NamespaceListener
{
    /// <summary>Runs at every connect of the namespace, also after a reconnect.</summary>
    public Action<bool>? OnConnectAction { get; set; }

    /// <summary>Its first use binds the client.</summary>
    protected Namespace n
    {
        get
        {
            if (Bound is null)
            {
                var ns = Halvex.Client.Of(number);
                ns.listener = this;
                Bound = ns;
            }
            return Bound;
        }
    }

    /// <summary>Null before the client is first used.</summary>
    protected Namespace? Bound { get; private set; }

    public object?[]? OnEvent(byte eb, object?[] param)
    {
        OnNotice(eb, param);
        return null;
    }

    public void OnError(string message) => ConnectManager.OnError?.Invoke(message);

    protected abstract void OnNotice(byte eb, object?[] param);

    /// <summary>
    /// The callback runs when the namespace is connected: at once, or with the answer to this or an earlier connect.
    /// </summary>
    protected void ConnectOnce(string? query, Action<bool>? callback)
    {
        OnConnectAction = callback;
        var wasAsked = n.Connect(query);
        if (wasAsked && n.IsConnected)
            callback?.Invoke(true);
    }

    /// <summary>Sends an event that has no reply.</summary>
    protected void Emit(Enum what, object?[]? arguments = null) => n.Emit(Convert.ToByte(what), arguments);

    /// <summary>
    /// Sends a request and reads the items of its reply. Without a handler for it, an error is not reported.
    /// </summary>
    protected void Ask(Enum what, object?[] arguments, Action<Items> answered, Action<string>? failed = null) =>
        n.Emit(Convert.ToByte(what), arguments, needSync: false, Replying(answered, failed));

    /// <summary>A request whose reply is one boolean; an error counts as false.</summary>
    protected void AskWhether(Enum what, object?[] arguments, Action<bool>? callback) =>
        Ask(what, arguments, reply => callback?.Invoke(reply.Bool(0)), _ => callback?.Invoke(false));

    protected static Action<object?[]?, string?> Replying(Action<Items> answered, Action<string>? failed) =>
        (result, error) =>
        {
            if (error is null)
                answered(new(result));
            else
                failed?.Invoke(error);
        };
}
