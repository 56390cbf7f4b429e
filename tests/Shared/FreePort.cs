namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;

/// <summary>
/// A port on loopback for a server that must know it before it starts, or that starts again on it. The system gives ports
/// from 32768 on to whoever asks for any, so another test's server could take one of those in between.
/// </summary>
public static class FreePort
{
    private const int First = 10_000,
        End = 32_768,
        BlockSize = 256;

    // Test projects run side by side. Each owns a block of ports by listening on the block's first one until it ends.
    private static readonly TcpListener Claim = ClaimBlock();
    private static int _found;

    public static int Find()
    {
        while (true)
        {
            var place = 1 + (Interlocked.Increment(ref _found) - 1) % (BlockSize - 1);
            var port = ((IPEndPoint)Claim.LocalEndpoint).Port + place;
            using var trial = new TcpListener(IPAddress.Loopback, port);
            if (TryStart(trial))
                return port;
        }
    }

    private static TcpListener ClaimBlock()
    {
        while (true)
        {
            var block = Random.Shared.Next((End - First) / BlockSize);
            var claim = new TcpListener(IPAddress.Loopback, First + block * BlockSize);
            if (TryStart(claim))
                return claim;
            claim.Dispose();
        }
    }

    private static bool TryStart(TcpListener listener)
    {
        try
        {
            listener.Start();
            return true;
        }
        catch (SocketException)
        {
            // Somebody uses the port.
            return false;
        }
    }
}
