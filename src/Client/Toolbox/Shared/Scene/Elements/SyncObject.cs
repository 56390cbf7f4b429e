namespace Kiv;

/// <summary>An object that is synchronised over the network.</summary>
public interface SyncObject
{
    Halvex.Logic.NetworkEsse GetSync();
}
