namespace Kiv.Halvex.Logic;

using System.Globalization;
using Hexmarch;

/// <summary>One participant of play over the network: the local user or somebody met in a room or team.</summary>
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

    /// <summary>The profile that the application knows of the player; none until it is supplied.</summary>
    public virtual Json? Instance { get; set; }

    /// <summary>Set once the player's first join is complete; a join while it is set is a return.</summary>
    public bool IsInactive { get; set; }

    /// <summary>
    /// Computed once from the record: its own id, else platform and union or open id. Empty until the record is there.
    /// </summary>
    public string GetPlayerId()
    {
        if (_playerId.Length > 0 || Instance is not { } record)
            return _playerId;
        if (Filled(record["playerId"]) is { } own)
            return _playerId = own;
        return _playerId = $"{Filled(record["platform"])}:{Filled(record["unionId"]) ?? Filled(record["openId"])}";
    }

    public void Init(Action? callback)
    {
        _callback = callback;
        OnPlayerInit?.Invoke(this);
    }

    /// <summary>Waits until the record is there.</summary>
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

    private static string? Filled(Json value) => value.Exists && value.Text.Length > 0 ? value.Text : null;
}
