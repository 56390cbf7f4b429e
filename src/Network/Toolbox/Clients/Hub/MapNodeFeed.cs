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

/// <summary>Hears what happens to the nodes of the registered blocks, on the centre's receive thread.</summary>
public interface ChessDataListener
{
    void OnMoveData(MoveData data);
    void OnUpdateData(UpdateData data);
    void OnDestroyData(DestroyData data);
    void OnCreateData(ChessSingleData data);
    void OnSingleNode(UpdateNode data);
    void OnMessage(ReceiveMessage data);
}
