/*
 * Checks how this machine is recognised, in a text by ContainsLocalIdentifier and for an end point
 * by IsLocalEndPoint, whose host lookup is replaced so that no name service is asked.
 */
namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using System.Text;
using Kiv.Halvex.Network;

public sealed class LocalAddressTests
{
    [Fact]
    public void ATextNamesThisMachineInAnyCase()
    {
        // Upper case shows that the comparison ignores case.
        var hostName = LocalAddresses.GetLocalHostName().ToUpperInvariant();

        Assert.True(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes($"from {hostName}")));
        Assert.True(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes("LocalHost:9100")));
        Assert.False(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes("?")));
        Assert.False(LocalAddresses.ContainsLocalIdentifier(null));
    }

    [Theory]
    [InlineData("127.0.0.1", "", true)]
    [InlineData("192.0.2.1", "OWN", true)]
    [InlineData("192.0.2.1", "router OWN", true)]
    [InlineData("192.0.2.1", "router", false)]
    [InlineData("192.0.2.1", "", false)]
    public void AnAddressIsOwnByAnInterfaceOrByItsHostNames(string address, string names, bool isLocal)
    {
        // "router OWN" gives the host name router and this machine as its alias.
        var known = names.Replace("OWN", LocalAddresses.GetLocalHostName().ToUpperInvariant()).Split(' ');
        Assert.Equal(isLocal, LocalAddresses.IsLocalEndPoint(new(IPAddress.Parse(address), 1), LookUp));

        IPHostEntry LookUp(IPAddress _) =>
            names == "" ? throw new SocketException() : new() { HostName = known[0], Aliases = known[1..] };
    }
}
