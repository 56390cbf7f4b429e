namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>What a live match tells whoever shows it, always on the main thread.</summary>
public interface PlayGameCoreCallback
{
    /// <summary>The match is about to start; the receiver may still change what the screens will read.</summary>
    void OnMapInit(Json mapInfo);
    void OnMapStart();

    /// <summary>With what <see cref="OnHandleEnd"/> has given.</summary>
    void OnMapEnd(object result);

    /// <summary>The local player is out, while others may go on.</summary>
    void OnDie();

    /// <summary>Only computer players are still playing; told after every frame.</summary>
    void OnAllDie();

    /// <summary>The result of all sides, before the match ends here.</summary>
    void OnSettlement(Json data);

    /// <summary>Several people play.</summary>
    void OnInitRoom();

    /// <summary>
    /// The local player's match has ended. Gives the result for the end page; none when there is none to show.
    /// </summary>
    object? OnHandleEnd(GamePlayer.Status status, GamePlayer? player, float gameTimeMill);

    /// <summary>Every frame's commands.</summary>
    void OnSaveRecord(object?[] recordData);

    /// <summary>All frames so far have arrived: play them with <see cref="PlayGameCore.TickReplay"/>.</summary>
    void OnHandleAllFrame(int frameCount);
    void OnSyncError(string message);
    void OnEventNotify(string text);
    void OnTagAchievement(string tagName, string playerName, int playerId);
    void OnMasterSwitch();

    /// <summary>For the receiver's own use: the core never calls it.</summary>
    void OnReconnect();
}
