/*
 * Checks that TcpSocket.Listen hands over a second connection while the callback of the first is
 * still blocked.
 */
namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Kiv.Halvex.Network;

public sealed class TcpListenerTests
{
    [Fact]
    public void AnOwnerWhoTakesHisTimeDoesNotKeepTheNextConnectionWaiting()
    {
        using var both = new CountdownEvent(2);
        var server = TcpSocket.Listen(
            new(IPAddress.Loopback, 0),
            _ =>
            {
                both.Signal();
                // Holds until both have signalled. Served in turn, the second would come too late
                // for the five seconds below.
                both.Wait(TimeSpan.FromSeconds(10));
            }
        );
        using var first = new TcpClient();
        using var second = new TcpClient();
        first.Connect(server.LocalEndPoint);
        second.Connect(server.LocalEndPoint);
        Assert.True(both.Wait(TimeSpan.FromSeconds(5)));
        server.Close();
    }
}
