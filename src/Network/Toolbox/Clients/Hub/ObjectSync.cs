namespace Kiv.Halvex.Logic;

using System.Numerics;
using Kiv.Halvex.Network;

public enum SyncMode : byte
{
    Single,
    Area,
    Cluster,
}

/// <summary>
/// What the game-room and area clients and the value formats need of the service that keeps scene objects in step.
/// </summary>
public interface ObjectSync
{
    /// <summary>The engine's type of the objects that carry networked entities.</summary>
    Type SceneObjectType { get; }

    void Register(Vorlan vorlan, byte no);
    void RefreshToken(string token);

    /// <summary>The plug-in hears of the service's tokens from now on; of a success at once, unless a token waits.</summary>
    void Plugin(ServiceAuthPlugin plugin);
    void Join(PlayerFactory players, bool online, Action<bool> callback);
    void StartInit(SyncListener listener);
    void SwitchArea(string areaId, SyncMode mode, int vision);
    void SwitchArea(byte[] configuration);
    void Leave(bool force);

    /// <summary>Makes an entity the local player's own.</summary>
    void Bind(SyncedEntity entity);
    uint NetworkIdOf(object sceneObject);
    object? FindSceneObject(uint networkId);
    GamePlayer? GetPlayer(string userId);
}

public interface SyncedEntity
{
    Vector3 position { get; }
}

/// <summary>The game's side of the synchronisation. The service adds the calls that need the engine.</summary>
public interface SyncListener
{
    void OnSwitchArea();
}
