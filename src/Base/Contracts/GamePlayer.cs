namespace Kiv.Halvex.Logic;

using System.Globalization;
using Hexmarch;

/// <summary>A participant in network play: the local user, or another member of a room or team.</summary>
public class GamePlayer : IEquatable<GamePlayer>, IEquatable<int>
{
    /// <summary>Asks the application for a player's record; it answers through <see cref="Inited"/>.</summary>
    public static Action<GamePlayer>? OnPlayerInit { get; set; }
    public static Func<GamePlayer, Task>? OnPlayerInitTask { get; set; }

    protected readonly int userId;
    private Action? _callback;
    private string _playerId = "";

    public GamePlayer(bool isLocal, int userId)
        : this(isLocal, userId.ToString(CultureInfo.InvariantCulture)) => this.userId = userId;

    public GamePlayer(bool isLocal, string? userId)
    {
        IsLocal = isLocal;
        UserId = userId ?? "";
    }

    public bool IsLocal { get; }
    public string UserId { get; set; }

    /// <summary>A second id that the application keeps here after login.</summary>
    public string Id { get; set; } = "";

    /// <summary>The player's profile; null until the application supplies it.</summary>
    public virtual Json? Instance { get; set; }

    /// <summary>Set once the player's first join is complete; a later join is then a reconnect.</summary>
    public bool IsInactive { get; set; }

    /// <summary>
    /// The record's player id, else platform plus union or open id. Cached; empty until the record has loaded.
    /// </summary>
    public string GetPlayerId()
    {
        if (_playerId.Length > 0 || Instance is not { } record)
            return _playerId;
        if (NonEmptyText(record["playerId"]) is { } own)
            return _playerId = own;
        return _playerId =
            $"{NonEmptyText(record["platform"])}:{NonEmptyText(record["unionId"]) ?? NonEmptyText(record["openId"])}";
    }

    public void Init(Action? callback)
    {
        _callback = callback;
        OnPlayerInit?.Invoke(this);
    }

    /// <summary>Waits until the record has loaded.</summary>
    public Task Init() =>
        Instance is not null ? Task.CompletedTask : OnPlayerInitTask?.Invoke(this) ?? Task.CompletedTask;

    public void Inited(Json record)
    {
        Instance = record;
        _callback?.Invoke();
    }

    public bool Equals(GamePlayer? other) => other is not null && UserId == other.UserId;

    public bool Equals(int other) => UserId == other.ToString(CultureInfo.InvariantCulture);

    public override bool Equals(object? other) => other is GamePlayer player && Equals(player);

    public override int GetHashCode() => UserId.GetHashCode(StringComparison.Ordinal);

    public override string ToString() => $"'{UserId}'{(IsInactive ? " (inactive)" : " ")}";

    private static string? NonEmptyText(Json value) => value.Exists && value.Text.Length > 0 ? value.Text : null;
}
