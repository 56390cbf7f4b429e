namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>A unit reaches a building: enemies assault it, and any unit reopens a damaged building.</summary>
public partial class GameLogicModule
{
    public void ReachBuild(GameUnit unit, GameBuild build)
    {
        if (unit.status != GameUnitStatus.Moving)
            return;
        ExecuteDirect(HandleTime.Reach, unit, build);
        if (!unit.live)
            return;

        if (unit.IsEnemy(build) && !IsClosedForGood(build))
            Assault(unit, build);
        if (unit.BattleProp.Health < 1)
        {
            ExecuteDirect(HandleTime.Arrive, unit, build);
            SendArriveMessages(unit, build);
            DestroyUnit(unit);
        }
        if (CanBeOpened(build) && !IsCallSide(unit) && !IsCallSide(build))
            Open(build);
    }

    /// <summary>A great tower that was taken. Nobody can hold it, so there is nothing left to take.</summary>
    private static bool IsClosedForGood(GameBuild build) =>
        build is { status: GameBuildStatus.Close, Account: null } && build.AbilityProp.Attr.NotOccupy;

    private static bool IsCallSide(IdentityData obj) => obj.GetIdentity() == (int)Identity.Call;

    private static bool CanBeOpened(GameBuild build) =>
        build.status is GameBuildStatus.Damage or GameBuildStatus.Destroy
        && !IsTeamBuilding(build.MapProp.Key)
        && !IsTeamBuilding(build.ParentKey);

    /// <summary>Team bases and team towers are never reopened.</summary>
    private static bool IsTeamBuilding(string key) => key is BuildFamily.TeamTower or BuildFamily.TeamBase;

    private void Open(GameBuild build)
    {
        build.status = GameBuildStatus.Open;
        build.LastAttackTime = GameTime;
        build.LastBuildTime = GameTime;
        build.LastRecoveryTime = GameTime;
        build.LastDispatchTime = GameTime;
        build.LastCoinTime = GameTime;
        MessageBuild(build, NewMessage(MessageEvent.Open));
    }

    /// <summary>
    /// The building is captured if no defender is left and at least one attacker is. Otherwise the attacker is
    /// destroyed.
    /// </summary>
    private void Assault(GameUnit unit, GameBuild build)
    {
        var owner = GetPlayerId(build.Account);
        var attackers = unit.BattleProp.Health;
        var defenders = DefendersOf(build);
        GetPlayer(owner)?.guard.NoteAttack(build, defenders, GameTime);
        _centerModule.ReachTask(AssaultDirectId, unit, build);
        var attackersLost = attackers - Math.Max(0, unit.BattleProp.Health);
        var defendersLost = defenders - Math.Max(0, DefendersOf(build));
        CountLosses(unit.GetAccountId(), owner, attackersLost, defendersLost);

        if (DefendersOf(build) < 1 && unit.BattleProp.Health >= 1)
        {
            var formerKind = _gameDefineModule.GetBuild(build)?.Name;
            ChangeBuild(unit, build);
            CountCapture(GetPlayer(unit.GetAccountId()), build, owner, formerKind);
        }
        else
        {
            unit.killerAccountId = owner;
            unit.BattleProp.Health = 0;
        }
        MessageUnit(unit, NewMessage(MessageEvent.AttackBuild));
        MessageBuild(build, NewMessage(MessageEvent.DefenseBuild));
    }

    internal static int DefendersOf(GameBuild build) => build.BattleProp.Health + build.BattleProp.GroupHealth.Total();

    private void CountLosses(int attacker, int owner, int attackersLost, int defendersLost)
    {
        if (defendersLost >= 1 && GetPlayer(attacker) is { } attacking)
            attacking.totalAttacks += defendersLost;
        if (attackersLost >= 1 && attacker != owner && GetPlayer(owner) is { } defending)
            defending.totalDefends += attackersLost;
    }

    private void CountCapture(GamePlayer? winner, GameBuild build, int owner, string? formerKind)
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
                NotifyTag("FIRST_CAPTURE", winner);
            }
            if (build == targetBuild && firstTargetCapturerId < 0)
            {
                firstTargetCapturerId = winner.id;
                NotifyTag("FIRST_KEY", winner);
            }
        }
        if (former is not null)
            former.totalBuildLost++;
        notice?.Invoke(new MatchNotice.Capture(winner, build, owner, formerKind));
    }

    private void NotifyTag(string tag, GamePlayer player) => notice?.Invoke(new MatchNotice.Achievement(tag, player));
}
