namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Kiv.Halvex.Network;

/// <summary>A local network without sockets and threads.</summary>
public sealed class SimulatedNetwork(Random random) : SimulatedTime
{
    private const double Loss = 0.01;

    private readonly List<SimulatedDevice> _devices = [];

    /// <summary>A computer has a new address in place of the first one.</summary>
    public bool HasMoves { get; set; }

    internal void Add(SimulatedDevice device) => _devices.Add(device);

    internal void Carry(byte[] datagram, IPEndPoint sender, IPEndPoint target, TimeSpan latency)
    {
        if (random.NextDouble() >= Loss)
            At(latency + TimeSpan.FromMilliseconds(random.Next(1, 5)), Deliver);

        void Deliver()
        {
            foreach (var device in _devices)
                device.Take(datagram, sender, target);
        }
    }
}

/// <summary>A computer in it. It speaks from the last of its addresses.</summary>
public sealed class SimulatedDevice : NetworkStack
{
    private const int FirstFreePort = 40_000;

    private readonly SimulatedNetwork _network;
    private readonly Dictionary<int, Socket> _sockets = [];
    private readonly List<IPAddress> _addresses = [];
    private int _nextPort = FirstFreePort;

    public SimulatedDevice(SimulatedNetwork network, IPAddress address)
    {
        _network = network;
        _addresses.Add(address);
        network.Add(this);
    }

    /// <summary>Without one the computer knows that it is in no network.</summary>
    public bool HasCable { get; set; } = true;

    /// <summary>What a broken line swallows, and nobody notices.</summary>
    public bool IsMute { get; set; }
    public bool IsDeaf { get; set; }

    /// <summary>Of all that it sends.</summary>
    public TimeSpan Latency { get; set; }

    public override TimeProvider Time => _network;

    public override IEnumerable<IPAddress> CurrentAddresses() => HasCable ? _addresses : [];

    public override bool IsOwn(IPAddress address) => _addresses.Contains(address);

    public override bool IsInUse(IPAddress own) => HasCable && IsOwn(own);

    public override IPAddress SourceFor(IPEndPoint remote) => HasCable ? _addresses[^1] : IPAddress.None;

    public override IPAddress[] BroadcastAddresses() => HasCable ? [IPAddress.Broadcast] : [];

    public override IDatagramSocket Open(IPEndPoint own)
    {
        if (!own.Address.Equals(IPAddress.Any) && !IsInUse(own.Address))
            throw new SocketException((int)SocketError.AddressNotAvailable);
        var port = own.Port == 0 ? _nextPort++ : own.Port;
        var socket = new Socket(this, new(own.Address, port));
        if (!_sockets.TryAdd(port, socket))
            throw new SocketException((int)SocketError.AddressAlreadyInUse);
        return socket;
    }

    /// <summary>Another network card takes the place of the first, or comes beside it.</summary>
    public void AddAddress(IPAddress address, bool replacesOthers)
    {
        if (replacesOthers)
            _addresses.Clear();
        _addresses.Add(address);
    }

    /// <summary>The game ends without a word.</summary>
    public void CloseSockets()
    {
        foreach (var socket in _sockets.Values.ToList())
            socket.Dispose();
    }

    internal void Take(byte[] datagram, IPEndPoint sender, IPEndPoint target)
    {
        var isForUs = target.Address.Equals(IPAddress.Broadcast) || IsOwn(target.Address);
        if (isForUs && HasCable && !IsDeaf && _sockets.TryGetValue(target.Port, out var socket))
            socket.Take(datagram, sender, target.Address);
    }

    private sealed class Socket(SimulatedDevice device, IPEndPoint own) : IDatagramSocket
    {
        private Action<ReadOnlySpan<byte>, IPEndPoint>? _received;

        public IPEndPoint LocalEndPoint => own;
        public IPAddress? CalledAddress { get; private set; }
        private bool IsBound => !own.Address.Equals(IPAddress.Any);

        public void StartReceiving(
            Action<ReadOnlySpan<byte>, IPEndPoint> received,
            Action<Exception> failed,
            bool isOfLink
        ) => _received = received;

        public void Send(ReadOnlySpan<byte> datagram, IPEndPoint target)
        {
            var source = IsBound ? own.Address : device.SourceFor(target);
            if (device.IsInUse(source) && !device.IsMute && device._sockets.GetValueOrDefault(own.Port) == this)
                device._network.Carry(datagram.ToArray(), new(source, own.Port), target, device.Latency);
        }

        public void Take(byte[] datagram, IPEndPoint sender, IPAddress called)
        {
            if (IsBound && !own.Address.Equals(called))
                return;
            CalledAddress = called;
            try
            {
                _received?.Invoke(datagram, sender);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, "a datagram is dropped");
            }
        }

        public void Dispose()
        {
            if (device._sockets.GetValueOrDefault(own.Port) == this)
                device._sockets.Remove(own.Port);
        }
    }
}
