namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Machines and heroes attack by themselves while they travel.</summary>
public partial class GameLogicModule
{
    public void CheckUnit(GameUnit u, List<CoreData> attackList) { }
    public void FindAttackBuild(Vector2Int p, GameUnit unit, List<DirectDefine> directs, List<CoreData> targetList) => throw NotBuilt();
}
