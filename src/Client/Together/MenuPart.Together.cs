namespace project.game.page;

using project.game.component;

public abstract partial class MenuPart
{
    protected PlayerRoomComponent PlayerRoom => Menu.Main.PlayerRoom;
}
