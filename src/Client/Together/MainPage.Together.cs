namespace project.game.page;

using project.core.component;
using project.game.component;

// The components of rooms, friends and the queue.
public sealed partial class MainPage
{
    public NetworkComponent Network { get; }
    public PlayerRoomComponent PlayerRoom { get; }
    public MatchComponent Match { get; }
    public FriendComponent Friends { get; }
    public ChatConnection Chat { get; }
    public TeamComponent Party { get; }
}
