namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>Enemies meet on a cell and fight.</summary>
public partial class GameLogicModule
{
    public void CheckBattle(Vector2Int p, GameUnit unit, int progress) => throw NotBuilt();
    public void CheckBattle(Vector2Int p, GameArea area, int progress) => throw NotBuilt();
    public void Battle(GameUnit a, GameUnit b) => throw NotBuilt();
}
