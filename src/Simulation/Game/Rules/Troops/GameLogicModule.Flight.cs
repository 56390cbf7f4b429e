namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Airships fly straight on, strike once and turn home. Two enemies that come close in the air fall together.
/// </summary>
public partial class GameLogicModule
{
    private const string Sky = "sky";
    private const float CloseInTheAir = 0.5f;

    private void Fly(GameUnit unit)
    {
        var move = unit.MoveProp;
        if (GameTime < move.moveEndTime)
        {
            unit.position = VectorTools.GetVector3(
                move.Positions[0],
                move.Positions[1],
                move.moveTime,
                GameTime - move.moveStartTime - move.waitTime
            );
            var below = HexCube.FromPosition(unit.position).ToOffset();
            if (below != unit.GetPosition())
                Shift(unit, below);
            CheckFly(below, unit);
            return;
        }

        if (move.index != 0)
        {
            unit.attackFinish = true;
        }
        else
        {
            var report = Changed(DefineType.Position, unit.GetPosition());
            move.index = 1;
            Shift(unit, move.Positions[1]);
            UpdateUnit(unit, report);
            FindAttackBuild(unit.GetPosition(), unit, GetHandleDirect(HandleTime.Attack, unit), []);
            if (unit.AbilityProp.LastAttackTarget is null)
                unit.attackFinish = true;
            // It strikes later in this step and turns round when that is done.
            if (!unit.attackFinish)
                return;
        }
        Reach(unit, FindBuild(unit.GetPosition()));
    }

    private void Shift(GameUnit unit, Vector2Int to)
    {
        LeaveUnit(unit.GetPosition(), unit);
        unit.MapProp.Position = to;
        JoinUnit(to, unit);
    }

    public void CheckFly(Vector2Int p, GameUnit unit)
    {
        if (!unit.live)
            return;
        foreach (var near in HexCube.DistanceRange(p, 1))
        {
            if (Get(near) is not { units.Count: > 0 } cell)
                continue;
            foreach (var other in cell.units)
            {
                if (other == unit || !other.live || other.MoveProp.RoadType != Sky || !unit.IsEnemy(other))
                    continue;
                if (!AreClose(unit, other))
                    continue;
                Collide(unit, other);
                return;
            }
        }
    }

    /// <summary>
    /// Calculated with scalars to stay deterministic: the platform's vectors may round differently from machine to
    /// machine.
    /// </summary>
    private static bool AreClose(GameUnit a, GameUnit b)
    {
        float x = a.position.X - b.position.X;
        float y = a.position.Y - b.position.Y;
        float z = a.position.Z - b.position.Z;
        var across = x * x + y * y;
        return across + z * z <= CloseInTheAir * CloseInTheAir;
    }

    public void Collide(GameUnit a, GameUnit b)
    {
        FallBy(a, b);
        FallBy(b, a);
    }

    private void FallBy(GameUnit unit, GameUnit other)
    {
        unit.killerAccountId = other.GetAccountId();
        unit.BattleProp.Health = 0;
        MessageUnit(unit, Say(MessageEvent.Destroy));
        DestroyUnit(unit);
        if (GetPlayer(other.GetAccountId()) is { } winner)
            winner.totalBattleWins++;
    }
}
