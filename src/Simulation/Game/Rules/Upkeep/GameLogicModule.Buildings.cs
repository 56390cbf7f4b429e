namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>What buildings do by themselves: they grow troops, earn coins, mend their shield, and towers shoot.</summary>
public partial class GameLogicModule
{
    /// <summary>The buff that holds a building in another form for a while.</summary>
    private const int ChangeBuildBuffDefine = 13;

    public void CheckBuild(GameBuild b, List<CoreData> attackList) { }
    public void RevertCustomBuild(GameBuild b) => throw NotBuilt();

    public bool HasBuffWithDefine(GameBuild b, int define)
    {
        foreach (var info in b.AbilityProp.BuffAbilityExtend.List)
            if (info.Buff?.define == define) return true;
        return false;
    }
}
