namespace project.game.component;

using Hexmarch;
using Kiv;
using Room = PlayerRoomInfo;

// The list of open rooms.
public sealed partial class PlayerRoomComponent
{
    private const string FindRoom = "FindRoom";
    private const float FindSeconds = 1;

    public Json GetRoom(int index) => State[LIST][index];

    /// <summary>Where the room stands in the list now; -1 when it is gone.</summary>
    public int IndexOfRoom(string id) => State[LIST].ToList().FindIndex(room => room[Room.Id].Text == id);

    /// <summary>Asks for the list of rooms once a second, until <see cref="Stop"/> or the end of the scene.</summary>
    public void Find()
    {
        if (IsConnect())
            Page.Every(FindRoom, FindSeconds, AskForList);
    }

    public void Stop() => Page.CancelRound(FindRoom);

    private void AskForList()
    {
        if (_network.IsLocal)
            _network.LookForCable();
        Page.Trigger(SystemEvent.RoomAll);
    }

    private void ShowList(Json rooms)
    {
        foreach (var room in rooms)
        {
            RoomDisplay.FillRoom(room);
            room[Room.OwnVersion] = GameCenter.GetVersion();
        }
        State[LIST] = rooms;
        State[IS_LISTED] = true;
        Page.RefreshUI();
    }
}
