namespace Kiv.Halvex.Network;

/// <summary>The services of one carrier by number. They are registered at start-up, before any link opens.</summary>
internal sealed class ServiceTable
{
    private readonly VorlanProxy?[] _proxies = new VorlanProxy?[8];

    public IEnumerable<VorlanProxy> Joined => _proxies.OfType<VorlanProxy>().Where(proxy => proxy.join);

    public VorlanProxy Register(byte no, VorlanProtocol carrier, ServiceListener listener) =>
        _proxies[no] = new(no, carrier, listener);

    public VorlanProxy? Find(int no) => _proxies.ElementAtOrDefault(no);

    /// <summary>False for a control message, which is the carrier's own.</summary>
    public bool TryDeliver(MessageReader message)
    {
        var no = message.code >> 4;
        if (no == 0)
            return false;
        if (_proxies[no] is { } proxy)
            proxy.OnAccept((byte)(message.code & 15), message);
        else
            LogTools.Error("Client accept service :{0}", [no]);
        return true;
    }

    public void Write()
    {
        foreach (var proxy in _proxies)
            proxy?.OutQueue();
    }

    public void Read()
    {
        foreach (var proxy in _proxies)
            proxy?.InQueue();
    }
}
