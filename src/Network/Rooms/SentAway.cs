namespace Kiv.Halvex.Network;

/// <summary>
/// Whom the master of a room has sent away. Whoever could come back at once, also as another player, would keep the master's
/// friends out.
/// </summary>
public sealed class SentAway(TimeProvider time)
{
    private static readonly TimeSpan PlayerStaysOut = TimeSpan.FromMinutes(1);

    /// <summary>Long enough for a friend to take the place. Others may share the address.</summary>
    private static readonly TimeSpan AddressStaysOut = TimeSpan.FromSeconds(15);

    private readonly Dictionary<string, DateTimeOffset> _until = [];

    /// <param name="address">Left out when it is the master's own.</param>
    public void Add(string player, string address = "")
    {
        _until[player] = time.GetUtcNow() + PlayerStaysOut;
        if (address != "")
            _until[address] = time.GetUtcNow() + AddressStaysOut;
    }

    public bool Contains(string player, string address = "") => IsOut(player) || IsOut(address);

    private bool IsOut(string who) => _until.TryGetValue(who, out var end) && time.GetUtcNow() < end;
}
