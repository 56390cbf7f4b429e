namespace Hexmarch.Tests;

using System.Text;
using Kiv.Halvex.Network;

public sealed class LocalAddressTests
{
    [Fact]
    public void ATextNamesThisMachineInAnyCase()
    {
        var hostName = LocalAddresses.GetLocalHostName().ToUpperInvariant();

        Assert.True(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes($"from {hostName}")));
        Assert.True(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes("LocalHost:9100")));
        Assert.False(LocalAddresses.ContainsLocalIdentifier(Encoding.UTF8.GetBytes("?")));
        Assert.False(LocalAddresses.ContainsLocalIdentifier(null));
    }
}
