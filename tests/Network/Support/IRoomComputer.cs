namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>The computer of a player who meets others on the servers, and its line.</summary>
internal interface IRoomComputer : IDisposable
{
    DevelopmentServer Server { get; }

    /// <summary>They must not be asked anything.</summary>
    bool ServerStandsStill { get; }

    /// <summary>Starts the game, which does not connect by itself.</summary>
    Peer StartGame(string id, string token);

    /// <summary>Something happens to the line or to the servers.</summary>
    void Break(RoomStep step);

    void Mend();
}
