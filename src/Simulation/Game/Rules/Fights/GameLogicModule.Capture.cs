namespace Game;

using Game.Basics;
using Hexmarch;

/// <summary>Troops arrive at a foreign building, fight its garrison and take it when nobody is left.</summary>
public partial class GameLogicModule
{
    public void ReachBuild(GameUnit unit, GameBuild build) => throw NotBuilt();
    public void ChangeBuild(GameUnit unit, GameBuild build) => throw NotBuilt();

    /// <summary>Only maps that are decided by score count it.</summary>
    public void AddScore(int id, int score, Vector2Int p)
    {
        if (score != 0 && map is { EndType: "score" }) GetPlayer(id)?.AddScore(Math.Abs(score));
    }
}
