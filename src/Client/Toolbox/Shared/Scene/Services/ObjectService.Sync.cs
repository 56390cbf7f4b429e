namespace Kiv;

public sealed partial class ObjectService
{
    /// <summary>The synchronised object of a network id; null when there is none, or it is of another kind.</summary>
    public static T? GetObject<T>(uint id)
        where T : class => Halvex.Logic.SyncService.Get(id)?.syncObject as T;
}
