namespace Game;

using Game.Basics;

/// <summary>Buildings send troops and machines by themselves: by standing order, in waves, against chosen targets.</summary>
public partial class GameLogicModule
{
    public void CheckBuildAuto(GameBuild b) => throw NotBuilt();
    public void MoveMachine(GamePlayer player, GameBuild a, GameBuild b) => throw NotBuilt();
}
