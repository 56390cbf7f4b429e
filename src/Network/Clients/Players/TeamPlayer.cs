namespace Kiv.Halvex.Logic;

using Hexmarch;

/// <summary>A member of a team. Members are equal and ordered by their user ids.</summary>
public sealed class TeamPlayer(GamePlayer player)
    : IEquatable<TeamPlayer>,
        IEquatable<string>,
        IComparable<TeamPlayer>,
        IComparable<string>
{
    public readonly GamePlayer player = player;

    /// <summary>Filled by the application's hook.</summary>
    public Json? Info { get; set; }

    /// <summary>The member is ready.</summary>
    public bool Status { get; private set; }
    public bool Active { get; private set; } = true;
    public string? Location { get; private set; }
    public bool Master { get; internal set; }
    public string UserId => player.UserId;
    public Json? Instance => player.Instance;

    /// <summary>True when anything has changed.</summary>
    public bool update(bool status, bool active, string? location, bool master)
    {
        var changes = Status != status || Active != active || Location != location || Master != master;
        Status = status;
        Active = active;
        Location = location;
        Master = master;
        return changes;
    }

    public bool Equals(TeamPlayer? other) => UserId == other?.UserId;

    public bool Equals(string? other) => UserId == other;

    public override bool Equals(object? other) => Equals(other as TeamPlayer);

    public override int GetHashCode() => player.GetHashCode();

    public int CompareTo(TeamPlayer? other) => other is null ? 0 : CompareTo(other.UserId);

    public int CompareTo(string? other) => string.CompareOrdinal(UserId, other);
}
