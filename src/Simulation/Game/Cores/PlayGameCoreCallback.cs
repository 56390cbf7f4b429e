namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>The callbacks of a live match. All run on the main thread.</summary>
public interface PlayGameCoreCallback
{
    /// <summary>The match is about to start. The receiver may still change the map information.</summary>
    void OnMapInit(Json mapInfo);
    void OnMapStart();

    /// <summary>Gets the result that <see cref="OnHandleEnd"/> returned.</summary>
    void OnMapEnd(object result);

    /// <summary>The local player is eliminated; the match may continue.</summary>
    void OnDie();

    /// <summary>No human is still playing.</summary>
    void OnAllDie();

    /// <summary>The results of all sides. Comes before <see cref="OnHandleEnd"/>.</summary>
    void OnSettlement(Json data);

    /// <summary>Follows <see cref="OnMapInit"/> in a match with several humans.</summary>
    void OnInitRoom();

    /// <summary>The local player's match has ended. Returns the result for the end page, or null for no page.</summary>
    object? OnHandleEnd(GamePlayer.Status status, GamePlayer? player, float seconds);

    /// <summary>Gets the commands of every frame.</summary>
    void OnSaveRecord(object?[] recordData);

    /// <summary>All frames so far have arrived: play them with <see cref="PlayGameCore.TickReplay"/>.</summary>
    void OnHandleAllFrame(int frameCount);

    /// <summary>So many missed frames are played without the view; 0 when it sees the world again.</summary>
    void OnBacklog(int frameCount);
    void OnSyncError(string message);

    /// <summary>The text of a map's event.</summary>
    void OnEventNotify(string text);

    /// <summary>Every building grows faster from now on.</summary>
    void OnProductionStage(int stage);
    void OnDoubleGold();
    void OnTagAchievement(string tagName, string playerName, int playerId);
    void OnMasterSwitch();

    /// <summary>The room connection is back after a disconnect.</summary>
    void OnReconnect();
}
