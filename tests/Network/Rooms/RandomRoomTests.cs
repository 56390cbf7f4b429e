namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>
/// Players who do anything in a room while their lines break. When all lines work again, everybody must know the same room, and be
/// able to play in it.
/// </summary>
public sealed class RandomRoomTests : ServerTest
{
    public RandomRoomTests()
    {
        Time = new FastTime(speed: 10);
        Sockets = new SocketOptions
        {
            TcpPort = 0,
            ConnectionsOfAnAddress = int.MaxValue,
            BytesPerSecond = int.MaxValue,
        };
        Errors.Allow("TransferMaster failed");
        Errors.Allow("SendFrame: ");
        Errors.Allow("RequestFrameSync: ");
    }

    [LongFact]
    public void WhateverHappensEverybodyIsInTheSameRoomAfterwards()
    {
        var server = Server;
        new RoomSeeds(sideBySide: 24, RoomStep.OnServer, Play).Play("1-200");

        string? Play(int seed, List<RoomStep> steps)
        {
            // Of the players' game, so that they find only their own rooms.
            var version = $"{Guid.NewGuid()}";
            var players = Enumerable.Range(0, RandomRoom.Players);
            using var room = new RandomRoom(
                [.. players.Select(_ => new OnlineRoomPlayer(server, version, Time))],
                Time,
                wait: () => Thread.Sleep(1)
            );
            return room.Play(steps);
        }
    }
}
