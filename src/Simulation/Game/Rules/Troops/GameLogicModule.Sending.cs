namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Troops are sent from building to building, at once or by a standing order.</summary>
public partial class GameLogicModule
{
    public void GoTo(int id, object? aId, object? bId, float per, Vector2Int[]? plans) => throw NotBuilt();
    public void GoTo(GameAccount account, GameBuild a, GameBuild b, float per, Vector2Int[]? plans) => throw NotBuilt();
    public void GoToMove(GameAccount account, GameBuild a, GameBuild b, int number, Vector2Int[]? plans) => throw NotBuilt();
    public void AutoGoTo(int pid, object? aId, object? bId, string type, int value, Vector2Int[]? plans) => throw NotBuilt();

    /// <summary>A troop group of a character; none when the tables do not know the character.</summary>
    public GameUnit? MakeUnit(GameAccount? a, Vector2Int position, int characterId, int level, int score, int num) => throw NotBuilt();

    public void CancelTarget(GameBuild b, UpdateResult r)
    {
        b.machineTarget = null;
        r.AddField(DefineType.MachineTarget, null);
    }

    public void CancelAuto(GameBuild b, UpdateResult r)
    {
        b.autoMaps.Clear();
        r.AddField(DefineType.AutoTarget, null);
    }

    public void CancelDispatch(GameBuild b, UpdateResult r)
    {
        b.dispathTarget = null;
        r.AddField(DefineType.DispatchTarget, null);
    }
}
