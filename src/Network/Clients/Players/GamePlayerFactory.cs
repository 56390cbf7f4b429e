namespace Kiv.Halvex.Logic;

using System.Collections.Concurrent;

public interface PlayerFactory
{
    GamePlayer? GetPlayer(string? userId);
    GamePlayer GetLocalPlayer();
}

/// <summary>The players of a game room by user id.</summary>
/// <param name="localPlayer">Asked each time, since every login has a player of its own.</param>
public class GamePlayerFactory(Func<GamePlayer> localPlayer) : PlayerFactory
{
    protected readonly ConcurrentDictionary<string, GamePlayer> players = [];

    public GamePlayer LocalPlayer => localPlayer();

    public GamePlayer GetLocalPlayer() => LocalPlayer;

    public virtual GamePlayer? GetPlayer(string? userId) =>
        userId == LocalPlayer.UserId ? LocalPlayer : players.GetValueOrDefault(userId ?? "");

    public GamePlayer? Find(string? id) => GetPlayer(id);

    public GamePlayer? Get(string? id) => GetPlayer(id);

    /// <summary>The stored player, or a new one. Its joined mark stays as it is.</summary>
    public GamePlayer OnJoin(string userId) => players.GetOrAdd(userId, id => new(false, id));

    /// <summary>Clears the player's joined mark.</summary>
    public GamePlayer? OnLeave(string playerId)
    {
        var player = GetPlayer(playerId);
        if (player is null)
            LogTools.Error("Received event Leave for unknown player ID: {0}", [playerId]);
        else
            player.IsInactive = false;
        return player;
    }

    public void AddNewPlayer(GamePlayer player) => players[player.UserId] = player;

    public void RemovePlayer(string userId) => players.TryRemove(userId, out _);

    public void Clear() => players.Clear();
}

/// <summary>
/// The players of an area, where anybody may turn up: an unknown id gets a player, whose record is asked for.
/// </summary>
public sealed class GamePlayerFactoryExt(Func<GamePlayer> localPlayer) : GamePlayerFactory(localPlayer)
{
    public override GamePlayer? GetPlayer(string? userId)
    {
        if (userId is null)
            return null;
        if (players.TryGetValue(userId, out var known))
            return known;
        var player = OnJoin(userId);
        player.Init(null);
        return player;
    }
}
