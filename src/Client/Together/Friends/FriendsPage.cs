namespace project.game.page;

using Kiv;
using project.core.component;
using project.core.view;

/// <summary>Friends, and the chats with everybody, the party and each of them.</summary>
public sealed class FriendsPage : MenuPage
{
    [StateKey]
    private const string FRIENDS_PAGE = "friendsPage";

    [EventKey]
    private const string SHOW_FRIENDS_PAGE = "showFriendsPage";

    public FriendsPage(Menu menu)
        : base(menu, FRIENDS_PAGE, SHOW_FRIENDS_PAGE, back: UIEvent.Back)
    {
        Page.OnClick(SHOW_FRIENDS_PAGE, Open);
        Page.OnEvent(SHOW_FRIENDS_PAGE, UIEvent.Search, FindPlayer);
        Page.OnEvent(SHOW_FRIENDS_PAGE, UIEvent.Refresh, OnShow);
        Page.OnEvent(SHOW_FRIENDS_PAGE, UIEvent.Send, OpenPartyChat);
    }

    public override void Open()
    {
        if (IsOffline)
            base.Open();
        else
            Menu.Get<PlayerName>().Before(base.Open);
    }

    protected internal override void OnShow()
    {
        if (IsOffline)
            return;
        Menu.Main.Friends.Connect();
        Menu.Main.Network.Use(isLocal: false);
        Menu.Main.Chat.Connect(Menu.Main.Network);
    }

    protected internal override void OnHide()
    {
        if (IsOffline)
            return;
        Menu.Main.Chat.Close();
        if (!Menu.Main.Match.IsMatching && !PlayerRoom.InRoom())
            Menu.Main.Network.Close();
    }

    private void OpenPartyChat()
    {
        Open();
        Page.Click(ChatComponent.SWITCH_CHAT_TAB, ChatComponent.PartyTab);
    }

    private static void FindPlayer() => View?.ShowInput(ViewTools.L("FRIEND_FIND_HINT"), "", PlayerDialog.Show);
}
