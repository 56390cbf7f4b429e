namespace Kiv.Halvex.Logic;

/// <summary>Whether an entity's data is current. Only then are local writes stored.</summary>
public enum SyncStatus : byte
{
    /// <summary>The data has been asked for.</summary>
    PreProcess,

    /// <summary>A message of another data version came before the answer.</summary>
    Process,
    Success,
}

public enum Synchronization : byte
{
    Off,

    /// <summary>The views are sent in every pass.</summary>
    Precise,

    /// <summary>The views are sent in full passes only.</summary>
    Simulate,
}
