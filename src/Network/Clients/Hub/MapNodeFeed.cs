namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>What the cooperation client needs of the service that delivers the nodes of a shared map.</summary>
public interface MapNodeFeed
{
    void Register(Vorlan vorlan, byte no);
    void Plugin(ServiceAuthPlugin plugin);
    void RefreshToken(string token);

    /// <param name="block">Block size and gap.</param>
    void Join(string mapNoId, Vector2Int block, ChessDataListener? listener, Action<bool> callback);
    void Switch(ChessStatusListener? listener);
    void Level(byte level);
    void Leave();
}

public interface ChessStatusListener
{
    void OnSwitchMode(int mode);
    void SwitchMap(string mapNoId);
    void SwitchLevel(byte level);
    void OnSwitchMap(string mapNoId);
    void OnSwitchLevel(byte level);
    void Leave();
}

/// <summary>
/// Receives the feed's records. They are the feed's own; the cooperation client only hands the listener on.
/// </summary>
public interface ChessDataListener;
