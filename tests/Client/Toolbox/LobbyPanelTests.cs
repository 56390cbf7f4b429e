/*
 * Plays the server's part for a waiting room: it records what the room component asks for and
 * sends the answers back as messages. The constructor sets up the recorders before it calls Join,
 * as the first request would otherwise be missed.
 */
namespace Hexmarch.Tests;

using Kiv;
using project.game.component;

/// <summary>The waiting panel of a lobby, from the request to the full room.</summary>
public sealed class LobbyPanelTests : NodeTest
{
    private readonly List<string> _asked = [];
    private readonly List<int> _full = [];
    private readonly RoomComponent _room;

    public LobbyPanelTests()
    {
        Page.On(SystemEvent.SceneJoinLobby, (Json lobby) => _asked.Add($"lobby {lobby["mode"].Text}"));
        Page.On(SystemEvent.SceneLeaveLobby, (bool _) => _asked.Add("leave"));
        Page.On(SystemEvent.RoomJoinPlayer, (string token) => _asked.Add($"room {token}"));
        _room = new(Page);
        _room.Join(people: 2, "duel", time: 30, _full.Add);
    }

    private Json State => Page.state[RoomComponent.COMPONENT_KEY];

    [Fact]
    public void TheCallerHearsOnceTheRoomIsFull()
    {
        Page.Send(SystemMessage.SceneJoinLobby, true);
        Assert.Equal((true, 1), (State["waitShow"].Flag, State["people"].Int));
        // A room has been found, and the component asks to enter it with the token it was given.
        Page.Send(SystemMessage.SceneJoinRoom, Parse("{'number':2,'token':'t'}"));
        Assert.Equal(["lobby duel", "room t"], _asked);

        // The bare true only confirms the caller's own entry, and a stranger who leaves was never
        // counted, so the room still lacks one player.
        Page.Send(SystemMessage.RoomJoinPlayer, true);
        Page.Send(SystemMessage.RoomLeavePlayer, Parse("{'User_id':'stranger'}"));
        Assert.Empty(_full);
        Page.Send(SystemMessage.RoomJoinPlayer, Parse("{'User_id':'b'}"));
        Assert.Equal([2], _full);
        // The room holds two. A third player must not call back again.
        Page.Send(SystemMessage.RoomJoinPlayer, Parse("{'User_id':'too many'}"));
        Assert.Equal([2], _full);

        // Leaving empties the slot but keeps it in the list.
        Page.Send(SystemMessage.RoomLeavePlayer, Parse("{'User_id':'b'}"));
        Assert.Equal([true, false], State["list"].Select(slot => slot.Has("User_id")));
    }

    [Fact]
    public void WhoLeavesTheLobbyWaitsNoLonger()
    {
        Page.Send(SystemMessage.SceneJoinLobby, true);
        Page.Send(SystemMessage.SceneLeaveLobby, true);
        Assert.False(State["waitShow"].Flag);
    }
}
