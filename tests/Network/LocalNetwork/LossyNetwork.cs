namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

/// <summary>
/// The only interface of an otherwise empty Linux network namespace. Its packets reach the other devices through Unix
/// sockets in a shared folder, and nothing else; some are lost on the way.
/// </summary>
internal sealed class LossyNetwork
{
    /// <summary>What the program "unshare" has to be told.</summary>
    public static readonly string[] OwnNamespace = ["--map-root-user", "--net"];

    private const string Name = "lan";
    private const int BroadcastDevice = 255;

    private readonly SafeFileHandle _tunnel;
    private readonly Socket _cable = new(AddressFamily.Unix, SocketType.Dgram, ProtocolType.Unspecified);

    public LossyNetwork(string folder, int device, int lossPercent)
    {
        if (NetworkInterface.GetAllNetworkInterfaces().Any(card => card.GetIPProperties().UnicastAddresses.Count > 0))
            throw new InvalidOperationException("a device needs an empty network namespace");
        _tunnel = OpenTunnel();
        SetAddress(device);
        Ip($"link set {Name} up");
        Ip("link set lo up");
        var plug = Path.Combine(folder, $"{device}");
        // Of a game that has crashed on this device.
        File.Delete(plug);
        _cable.Bind(new UnixDomainSocketEndPoint(plug));
        new Thread(() => CarryOut(folder, device, lossPercent)) { IsBackground = true }.Start();
        new Thread(CarryIn) { IsBackground = true }.Start();
    }

    /// <summary>Nothing comes in or goes out, and the machine does not notice.</summary>
    public bool IsUnplugged { get; set; }
    public int Sent { get; private set; }
    public int Lost { get; private set; }

    /// <summary>The machine itself knows that it has no network.</summary>
    public static void PullCable() => Ip($"link set {Name} down");

    public static void PlugIn() => Ip($"link set {Name} up");

    /// <summary>Replaces the one that the machine has had.</summary>
    public static void SetAddress(int device)
    {
        Ip($"address flush dev {Name}");
        Ip($"address add 10.77.0.{device}/24 broadcast + dev {Name}");
    }

    /// <summary>Adds one, from which the machine speaks from now on.</summary>
    public static void AddAddress(int device)
    {
        Ip($"address add 10.77.0.{device}/24 broadcast + dev {Name}");
        Ip($"route replace 10.77.0.0/24 dev {Name} src 10.77.0.{device}");
    }

    private void CarryOut(string folder, int own, int lossPercent)
    {
        var packet = new byte[65536];
        while (read(_tunnel, packet, packet.Length) is > 0 and var length)
        {
            var isVersion4 = packet[0] >> 4 == 4;
            var target = packet[19];
            var others = Directory.GetFiles(folder).Where(file => Path.GetFileName(file) != $"{own}");
            foreach (
                var plug in others.Where(file =>
                    isVersion4 && (target == BroadcastDevice || Path.GetFileName(file) == $"{target}")
                )
            )
            {
                Sent++;
                if (IsUnplugged || Random.Shared.Next(100) < lossPercent)
                    Lost++;
                else
                    Deliver(packet.AsSpan(0, (int)length), plug);
            }
        }
    }

    private void Deliver(ReadOnlySpan<byte> packet, string plug)
    {
        try
        {
            _cable.SendTo(packet, new UnixDomainSocketEndPoint(plug));
        }
        catch (SocketException)
        {
            // That device is gone.
        }
    }

    private void CarryIn()
    {
        var packet = new byte[65536];
        while (true)
        {
            var length = _cable.Receive(packet);
            if (!IsUnplugged)
                write(_tunnel, packet, length);
        }
    }

    /// <summary>Skips the test where no device can have a network of its own.</summary>
    public static void SkipUnlessPossible()
    {
        var canIsolate = false;
        if (OperatingSystem.IsLinux())
        {
            using var trial = Process.Start("unshare", [.. OwnNamespace, "ip", "tuntap", "add", "mode", "tun"]);
            trial.WaitForExit();
            canIsolate = trial.ExitCode == 0;
        }
        Assert.SkipUnless(canIsolate, "needs Linux network namespaces, /dev/net/tun and the program ip");
    }

    private static SafeFileHandle OpenTunnel()
    {
        const int SetInterface = 0x400454CA;
        const short TunnelWithoutHeader = 0x1001;
        var request = new byte[40];
        System.Text.Encoding.ASCII.GetBytes(Name, request);
        BitConverter.TryWriteBytes(request.AsSpan(16), TunnelWithoutHeader);
        var tunnel = File.OpenHandle("/dev/net/tun", FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite);
        return ioctl(tunnel, SetInterface, request) == 0 ? tunnel : throw new IOException("no tunnel interface");
    }

    private static void Ip(string arguments)
    {
        using var ip = Process.Start("ip", arguments);
        ip.WaitForExit();
    }

    [DllImport("libc")]
    private static extern int ioctl(SafeFileHandle file, nuint request, byte[] argument);

    [DllImport("libc")]
    private static extern nint read(SafeFileHandle file, byte[] buffer, nint count);

    [DllImport("libc")]
    private static extern nint write(SafeFileHandle file, byte[] buffer, nint count);
}
