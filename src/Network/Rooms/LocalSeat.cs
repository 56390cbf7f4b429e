namespace Kiv.Halvex.Network;

/// <summary>
/// What a member of a room on the local network needs to take its seat back: where the host listens, and the secret that it
/// has given to this member alone.
/// </summary>
public sealed record LocalSeat(string Host, int Port, byte[] Secret);
