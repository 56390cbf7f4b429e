namespace Hexmarch.Servers;

using Game.Defines;

/// <summary>A player in the queue for ranked matches.</summary>
/// <param name="MapId">Empty for any map of the mode.</param>
/// <param name="Party">With whom the player wants to play.</param>
public sealed record Ticket(
    CentreSession Player,
    string Mode,
    long Score,
    string MapId,
    byte[] Data,
    long CsVersion,
    DateTimeOffset Since,
    Party? Party
)
{
    /// <summary>The session forgets it when the player comes from another device.</summary>
    public string PlayerId { get; } = Player.PlayerId!;
    public string Address { get; } = Player.Address;

    /// <summary>When there was last a room host for this version of the game.</summary>
    public DateTimeOffset HostSeenAt { get; set; } = Since;

    public int GroupSize => Party?.Members.Length ?? 1;

    public bool Accepts(MatchMapDefine map) =>
        map.Mode == Mode && (MapId == "" || MapId == $"{map.Id}") && map.SideSize >= GroupSize;
}
