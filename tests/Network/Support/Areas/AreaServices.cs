namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>Areas, game rooms and shared maps: what the client's services can do and no page of the game asks for.</summary>
internal static class AreaServices
{
    /// <summary>Returns the shared maps, on which a test can place things.</summary>
    public static SharedMaps AddAreas(this DevelopmentServer server)
    {
        var maps = new SharedMaps(server.Centre.Locked);
        var rooms = new GameRooms();
        server.Centre.Add(Service.ObjectSync, new SyncAreas());
        server.Centre.Add(Service.MapNodes, maps);
        server.GameServer.Add(GameChannel.GameRoom, rooms);
        server.GameServer.Add(GameChannel.SharedMap, new SharedMapChannel(server.Tokens));
        server.GameServer.Add(GameChannel.Area, new AreaChannel(server.Tokens));
        server.GameServer.Lobbies = new Lobbies(rooms.Open);
        return maps;
    }
}
