namespace project.game.page;

using Hexmarch;
using Kiv;
using project.game.component;
using project.game.define;

/// <summary>
/// Choosing the map and the rules of a room, also of one where guests wait already, or of a battle against the computer. Its maps are
/// those that every copy of the game has; on a server the workshop has more.
/// </summary>
public sealed class NewRoomPage : MenuPage
{
    [StateKey]
    private const string NEW_ROOM_PAGE = "newRoomPage",
        NEW_ROOM_TITLE = "newRoomTitle",
        NEW_ROOM_MAPS = "newRoomMaps",
        NEW_ROOM_MAP = "newRoomMap",
        NEW_ROOM_INDEX = "newRoomIndex",
        NEW_ROOM_IS_CHANGE = "newRoomIsChange";

    [EventKey]
    private const string NEW_ROOM_HANDLE = "newRoomHandle";

    public NewRoomPage(Menu menu)
        : base(menu, NEW_ROOM_PAGE, NEW_ROOM_HANDLE, back: UIEvent.Back)
    {
        Page.OnEvent(NEW_ROOM_HANDLE, UIEvent.Select, (int index) => Choose(index));
        Page.OnEvent(NEW_ROOM_HANDLE, UIEvent.Show, () => Menu.Get<WorkshopPage>().OpenForRoom());
        Page.OnEvent(NEW_ROOM_HANDLE, UIEvent.Create, () => Menu.Get<RoomPage>().Create(Chosen.Copy()));
        Page.OnChange(NEW_ROOM_HANDLE, (string rule, bool value) => ChangeRule(rule, value));
    }

    private Json Chosen => State[NEW_ROOM_MAP];

    /// <summary>From the list of rooms the page makes one; else the player fights the computer.</summary>
    private bool IsForRoom => Menu.IsOpen<RoomListPage>();
    private bool IsChange => Menu.Get<RoomPage>().IsHosting;

    /// <param name="map">the number of the map that is chosen at first</param>
    public void Open(string map)
    {
        var maps = ShippedMaps.All().ToList();
        // Whoever comes here alone looks for a large one: the small ones are matches.
        if (!IsForRoom)
            maps.Reverse();
        if (IsChange)
        {
            maps.RemoveAll(shipped => !PlayerRoom.HasSeatsFor(shipped));
            maps.ForEach(KeepRules);
        }
        State[NEW_ROOM_MAPS] = Json.List(maps);
        State[NEW_ROOM_IS_CHANGE] = IsChange;
        State[NEW_ROOM_TITLE] = TitleKey;
        Choose(Math.Max(0, maps.FindIndex(shipped => shipped[CustomMapInfo.No].Text == map)));
        base.Open();
    }

    /// <summary>Whoever changes the map of a room begins with the present one.</summary>
    public override void Open() => Open(PlayerRoom.GetRoom()[PlayerRoomInfo.MapInfo][CustomMapInfo.No].Text);

    /// <summary>Whoever plays alone goes back to the choice of the mode.</summary>
    public override void Leave()
    {
        var isForRoom = IsForRoom;
        base.Leave();
        if (!isForRoom)
            Page.Trigger(Event.ChooseMode);
    }

    private string TitleKey
    {
        get
        {
            if (IsChange)
                return "ROOM_CHANGE_MAP";
            return IsForRoom ? "ROOM_NEW" : "WORKSHOP_PLAY_COMPUTER";
        }
    }

    /// <summary>What the host has switched in the room holds on every map.</summary>
    private void KeepRules(Json map)
    {
        foreach (var rule in (string[])["statusShow", "viewShow", "infinite"])
            map[CustomMapInfo.Data][rule] = PlayerRoom.GetRoom()[PlayerRoomInfo.RoomData][rule];
    }

    private void Choose(int index)
    {
        State[NEW_ROOM_INDEX] = index;
        Set(NEW_ROOM_MAP, State[NEW_ROOM_MAPS][index]);
    }

    private void ChangeRule(string rule, bool value)
    {
        Chosen[CustomMapInfo.Data][rule] = value;
        Page.RefreshUI();
    }

    public static class Event
    {
        /// <summary>The player has gone back from choosing the map of a battle against the computer.</summary>
        public static readonly SystemValue ChooseMode = SystemValue.Gain;
    }
}
