namespace Kiv.Halvex.Logic;

// What a networked entity puts on the entity of the entity world that it is linked to, for systems to select by.

public record struct SyncNetworkIdentity(long Id, byte Level);

/// <summary>The local player is the owner.</summary>
public struct OwnExcuter;

/// <summary>The local player is the agent.</summary>
public struct AgentExcuter;

/// <summary>The local player is the observer.</summary>
public record struct ObserveExcuter(ObserveStatus observeStatus);

public enum ObserveStatus : byte
{
    None,
    Process,
    Takeover,
}
