namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Airships fly in a straight line, attack once and return. Two enemy airships that come close destroy each other.
/// </summary>
public partial class GameLogicModule
{
    private const string Sky = "sky";
    private const float CollisionDistance = 0.5f;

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
                MoveToCell(unit, below);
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
            MoveToCell(unit, move.Positions[1]);
            UpdateUnit(unit, report);
            ChooseSiege(unit);
            if (unit.AbilityProp.LastAttackTarget is null)
                unit.attackFinish = true;
            // It attacks later in this step and turns back afterwards.
            if (!unit.attackFinish)
                return;
        }
        Reach(unit, FindBuild(unit.GetPosition()));
    }

    private void MoveToCell(GameUnit unit, Vector2Int to)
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
        var xySquared = x * x + y * y;
        return xySquared + z * z <= CollisionDistance * CollisionDistance;
    }

    public void Collide(GameUnit a, GameUnit b)
    {
        DestroyInCollision(a, b);
        DestroyInCollision(b, a);
    }

    private void DestroyInCollision(GameUnit unit, GameUnit other)
    {
        unit.killerAccountId = other.GetAccountId();
        unit.BattleProp.Health = 0;
        MessageUnit(unit, NewMessage(MessageEvent.Destroy));
        DestroyUnit(unit);
        if (GetPlayer(other.GetAccountId()) is { } winner)
            winner.totalBattleWins++;
    }
}
