/*
 * Takes a player from a lobby through a game room into a synchronised area and out again. Each
 * step needs the one before it: a centre token, the scene connection, the lobby, the room's id
 * from OnJoinedRoom, the game connection, and then joining, readying and starting the game. The
 * room listeners write their calls as text into _heard, and the test waits for the lines it needs
 * before it goes on.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>The way into an area through a lobby and a game room of the development servers.</summary>
public sealed class GameRoomTests : OnlineShellTest
{
    private readonly ConcurrentQueue<string> _heard = [];
    private string? _room;

    public GameRoomTests()
    {
        SceneConnect.Listener.OnJoinedRoomEvent += OnJoinedRoom;
        // A new proxy has no token of an earlier test's server.
        SyncService.Register(ConnectManager.CenterClient, ServiceNumber.ObjectSync);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void TheSynchronisationAcceptsThePlayerOnceAndKeepsTheRoomsObjects(bool hasOwnToken)
    {
        var token = Server.Tokens.Issue(TokenKind.Centre, OwnId);
        // The token reaches the synchronisation in one of two ways: set directly, or through the
        // room service, which then has to join.
        if (hasOwnToken)
        {
            SyncService.RefreshToken(token);
        }
        else
        {
            VorlanRoomService.RefreshToken(token);
            VorlanRoomService.Join();
        }
        Answer<bool>(SceneConnect.Connect);
        Assert.True(Answer<bool>(done => SceneConnect.JoinLobby("alone", new() { ["people"] = 1 }, done)));
        Until(() => _room is not null);
        RoomConnect.ConnectGame(_room!, Recorder.Of<GameBeforeListener>(_heard));
        Until(() => _heard.Contains("OnEnterRoom True"));

        // A list keeps each call, so the last assertion also fails if the player is accepted a
        // second time, even as late as during the leave.
        List<bool> acceptedOnMainThread = [];
        RoomConnect.JoinGame(online: true, () => acceptedOnMainThread.Add(Stage.MainThread.IsCurrent));
        Until(() => acceptedOnMainThread.Count > 0);
        RoomConnect.ReadyGame(Recorder.Of<GameReadyListener>(_heard));
        RoomConnect.StartInitGame(Recorder.Of<GameListener>(_heard));
        Until(() => _heard.Contains("OnSwitchArea"));

        var field = new Field();
        SyncService.StartInit(field);
        SyncService.InstanceSelf(Field.Plain, 0, Vector3.One);
        Until(() => field.Markers is [{ Esse.IsOwner: true }]);
        Answer<bool>(done => RoomConnect.LeaveGame(exit: true, () => done(true)));
        // Leaving the game must end the player's object, which the field notices through
        // OnDestroy.
        Until(() => field.Markers.Count == 0);
        Assert.Equal([true], acceptedOnMainThread);
    }

    public override void Dispose()
    {
        // The listener is static and would otherwise go on calling this finished test.
        SceneConnect.Listener.OnJoinedRoomEvent -= OnJoinedRoom;
        VorlanRoomService.LeaveCenter();
        base.Dispose();
    }

    private void OnJoinedRoom(string room, int people) => _room = room;
}
