namespace Game;

using Game.Basics;

/// <summary>Has a side won, lost or finished? Each map has one of four rules.</summary>
public partial class GameLogicModule
{
    public GamePlayer.Status CheckPlayer(int id) => GetPlayer(id) is { } player ? CheckPlayer(player) : GamePlayer.Status.None;
    public GamePlayer.Status CheckPlayer(GamePlayer player) => throw NotBuilt();
}
