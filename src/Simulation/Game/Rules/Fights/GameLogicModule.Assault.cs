namespace Game;

using Core.Defines;
using Game.Basics;

/// <summary>Troops in the middle of a building's cell: enemies storm it, and any troop reopens a ruin.</summary>
public partial class GameLogicModule
{
    public void ReachBuild(GameUnit unit, GameBuild build)
    {
        if (unit.status != GameUnitStatus.Moving)
            return;
        ExecuteDirect(HandleTime.Reach, unit, build);
        if (!unit.live)
            return;

        if (unit.IsEnemy(build))
            Assault(unit, build);
        if (unit.BattleProp.Health < 1)
        {
            ExecuteDirect(HandleTime.Arrive, unit, build);
            SayArrival(unit, build);
            DestroyUnit(unit);
        }
        if (CanBeOpened(build) && !IsCalled(unit) && !IsCalled(build))
            Open(build);
    }

    private static bool IsCalled(IdentityData thing) => thing.GetIdentity() == (int)Identity.Call;

    private static bool CanBeOpened(GameBuild build) =>
        build.status is GameBuildStatus.Damage or GameBuildStatus.Destroy
        && !IsGreat(build.MapProp.Key)
        && !IsGreat(build.ParentKey);

    /// <summary>Seats of whole teams stay closed.</summary>
    private static bool IsGreat(string key) => key is BuildFamily.TeamTower or BuildFamily.TeamBase;

    private void Open(GameBuild build)
    {
        build.status = GameBuildStatus.Open;
        build.LastAttackTime =
            build.LastBuildTime =
            build.LastRecoveryTime =
            build.LastDispatchTime =
            build.LastCoinTime =
                GameTime;
        MessageBuild(build, Say(MessageEvent.Open));
    }

    /// <summary>
    /// Either the garrison and all partners are gone and somebody is left to take the building, or the assault has
    /// failed.
    /// </summary>
    private void Assault(GameUnit unit, GameBuild build)
    {
        var owner = GetPlayerId(build.Account);
        var attackers = unit.BattleProp.Health;
        var defenders = DefendersOf(build);
        _centerModule.ReachTask(Storm, unit, build);
        CountLosses(
            unit.GetAccountId(),
            owner,
            attackers - Math.Max(0, unit.BattleProp.Health),
            defenders - Math.Max(0, DefendersOf(build))
        );

        if (DefendersOf(build) < 1 && unit.BattleProp.Health >= 1)
        {
            ChangeBuild(unit, build);
            CountCapture(GetPlayer(unit.GetAccountId()), build, owner);
        }
        else
        {
            unit.killerAccountId = owner;
            unit.BattleProp.Health = 0;
        }
        MessageUnit(unit, Say(MessageEvent.AttackBuild));
        MessageBuild(build, Say(MessageEvent.DefenseBuild));
    }

    private static int DefendersOf(GameBuild build) => build.BattleProp.Health + build.BattleProp.GroupHealth.Total();

    private void CountLosses(int attacker, int owner, int attackersLost, int defendersLost)
    {
        if (defendersLost >= 1 && GetPlayer(attacker) is { } attacking)
            attacking.totalAttacks += defendersLost;
        if (attackersLost >= 1 && attacker != owner && GetPlayer(owner) is { } defending)
            defending.totalDefends += attackersLost;
    }

    private void CountCapture(GamePlayer? winner, GameBuild build, int owner)
    {
        var former = winner?.id == owner ? null : GetPlayer(owner);
        if (winner is not null)
        {
            winner.totalBuildCaptured++;
            winner.maxBuildCount = Math.Max(winner.maxBuildCount, winner.buildList.Count);
            if (former is not null && firstCapturerId < 0)
            {
                firstCapturerId = winner.id;
                winner.firstCapture = true;
                Praise("FIRST_CAPTURE", winner);
            }
            if (build == targetBuild && firstTargetCapturerId < 0)
            {
                firstTargetCapturerId = winner.id;
                Praise("FIRST_KEY", winner);
            }
        }
        if (former is not null)
            former.totalBuildLost++;
        notice?.Invoke(["occupy", winner, build, owner]);
    }

    private void Praise(string deed, GamePlayer player) => notice?.Invoke(["tag", deed, player.name, player.id]);
}
