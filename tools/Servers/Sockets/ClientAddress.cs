namespace Hexmarch.Servers;

using System.Net;

/// <summary>What counts as one address in all limits.</summary>
public static class ClientAddress
{
    private const int BytesOfANetwork = 7;

    /// <summary>Of a connection. All addresses of the servers' own computer count as its loopback one.</summary>
    public static IPAddress Of(IPAddress? client, IPAddress? server) =>
        client is not null && client.Equals(server) ? IPAddress.Loopback : Of(client);

    /// <summary>A single home line can have 256 IPv6 networks, each with as many addresses as its computers like.</summary>
    public static IPAddress Of(IPAddress? address)
    {
        if (address is null)
            return IPAddress.None;
        if (address.IsIPv4MappedToIPv6)
            return address.MapToIPv4();
        if (address.GetAddressBytes() is not { Length: > BytesOfANetwork } bytes || address.IsIPv6LinkLocal)
            return address;
        bytes.AsSpan(BytesOfANetwork).Clear();
        return new(bytes);
    }
}
