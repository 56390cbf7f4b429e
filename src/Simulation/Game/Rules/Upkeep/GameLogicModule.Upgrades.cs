namespace Game;

using Game.Basics;

/// <summary>Buildings are turned into better ones and strengthened, for troops.</summary>
public partial class GameLogicModule
{
    public bool CanChangeBuild(GameBuild b, string type) => throw NotBuilt();
    public void TryChangeBuild(GameBuild b, string type) => throw NotBuilt();
    public bool CanPowerBuild(GameBuild b) => throw NotBuilt();
    public void TryPowerBuild(GameBuild b) => throw NotBuilt();
    /// <summary>The view asks whether to offer the upgrade of all.</summary>
    public bool CanAutoUpgradeBuilds(int pid) => throw NotBuilt();
}
