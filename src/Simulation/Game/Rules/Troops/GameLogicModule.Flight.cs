namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>Airships fly straight on, and two that meet fall together.</summary>
public partial class GameLogicModule
{
    public void CheckFly(Vector2Int p, GameUnit unit) => throw NotBuilt();
    public void Collide(GameUnit a, GameUnit b) => throw NotBuilt();
}
