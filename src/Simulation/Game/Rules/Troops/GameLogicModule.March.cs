namespace Game;

using Core;
using Game.Basics;
using Hexmarch;

/// <summary>Troops on the march: half a cell at a time along roads, from leg to leg of their plan.</summary>
public partial class GameLogicModule
{
    public void CheckUnitMove(GameUnit unit) { }
    public void ReachUnit(Vector2Int p, GameUnit unit) => throw NotBuilt();
    public void Reach(GameUnit unit, GameBuild? build) => throw NotBuilt();
    public void MoveUnit(GameUnit u) => throw NotBuilt();
    public void MoveUnit(GameUnit u, Vector2Int[] plan) => throw NotBuilt();
    public void StopUnitMove(GameUnit u) => throw NotBuilt();
    public void ContinueUnitMove(GameUnit u) => throw NotBuilt();
    public int GetAllHealth(GameBuild b) => b.BattleProp.AllHealth;
    /// <summary>The most that one partner may keep in a building.</summary>
    public int GetAllGroupHealth(GameBuild b) => FixedMath.Divide(b.BattleProp.AllHealth, 2);
}
