namespace Game;

using Game.Basics;

/// <summary>Areas patrol along roads, and some call up troops.</summary>
public partial class GameLogicModule
{
    public void CheckAreaMove(GameArea area) { }
    public void CheckArea(GameArea a) => _centerModule.RefreshArea(a);
}
