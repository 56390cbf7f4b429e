namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>A troop sets out on the next leg of its way: which road it takes, how long a step lasts, what it looks like there.</summary>
public partial class GameLogicModule
{
    public void MoveUnit(GameUnit u, Vector2Int[] plan, Vector2Int position) => throw NotBuilt();
    public void HandleMoveUnit(GameUnit u, Vector2Int p, UpdateResult r) => throw NotBuilt();
}
