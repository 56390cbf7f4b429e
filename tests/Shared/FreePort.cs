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
        End = 32_768;

    public static int Find()
    {
        while (true)
        {
            var port = Random.Shared.Next(First, End);
            using var trial = new TcpListener(IPAddress.Loopback, port);
            try
            {
                trial.Start();
                return port;
            }
            catch (SocketException)
            {
                // Somebody uses it.
            }
        }
    }
}
