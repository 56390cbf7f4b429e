namespace Hexmarch;

using Kiv.Halvex;
using Kiv.Halvex.Logic;

public static partial class Composition
{
    /// <summary>Supplies the services of areas, game rooms and shared maps. Call it before the first of them is entered.</summary>
    public static void ConnectAreas()
    {
        ConnectManager.ObjectSync = SyncService.Listener;
        ConnectManager.MapNodeFeed = ChessService.Listener;
    }
}
