namespace Kiv.Halvex.Network;

/// <summary>Lets the application send a link to another address, for example to the nearest zone.</summary>
public interface ClientIpCustom
{
    /// <summary>The address to dial instead; null keeps the given one.</summary>
    Uri? GetAddress(Uri uri);
}
