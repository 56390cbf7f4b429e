namespace game.Halvex;

using Kiv;
using Kiv.Halvex;
using Kiv.Halvex.Network;

/// <summary>
/// The base of a game's own connection to a namespace of the game server. Set <see cref="GetListener"/> and
/// <see cref="listener"/>, and call <see cref="Init"/>, before the first <see cref="Connect"/>.
/// </summary>
public class BaseConnect
{
    public static Namespace? n;

    /// <summary>The object whose callback receives the result of a connect.</summary>
    public static BaseConnect? listener;

    /// <summary>The page that asked for the last connect.</summary>
    public static BasePage? Page;
    public static Func<NamespaceListener>? GetListener;

    public Action<bool>? OnConnectAction;

    public static void Init(Namespace ns)
    {
        n = ns;
        ns.listener = GetListener?.Invoke() ?? throw new InvalidOperationException("GetListener is not set");
    }

    /// <summary>When a connect was asked for before, the callback gets true at once.</summary>
    public static void Connect(BasePage page, Action<bool> a)
    {
        if (n is null || listener is null)
            throw new InvalidOperationException("Connect needs Init and a listener");
        Page = page;
        listener.OnConnectAction = a;
        if (n.Connect())
            a(true);
    }

    public static bool IsEmpty(object?[]? objs) => objs is null or [] or [null, ..];

    public void OnConnect(bool success) => listener?.OnConnectAction?.Invoke(success);

    public void OnError(string message) => ConnectManager.OnError?.Invoke(message);

    public object?[]? OnEvent(byte eb, object?[] param) => null;

    public void OnReconnecting() { }

    public void OnReconnect(bool success) { }

    public void OnDisconnect() { }
}
