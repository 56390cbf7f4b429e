namespace Game;

using Game.Basics;

/// <summary>Items in the way: troops clear them and lose as many men as it takes.</summary>
public partial class GameLogicModule
{
    public void TouchItem(GameItem item, GameUnit unit) => throw NotBuilt();
}
