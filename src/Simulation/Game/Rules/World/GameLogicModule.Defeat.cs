namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Kiv;

/// <summary>The elimination of a side, by defeat or by giving up.</summary>
public partial class GameLogicModule
{
    /// <param name="winner">the side that took the capital; none when it gives up</param>
    public void StopPlayer(GamePlayer p, GamePlayer? winner = null)
    {
        LogTools.Action("GameLogicModule StopPlayer, pid: {0}, live: {1}, isTarget: {2}", [p.id, p.live, p.isTarget]);
        if (!p.live || !p.isTarget)
            return;
        p.live = false;
        p.endTime = GameTime;
        p.beatenBy = winner;
        p.guard.NoteDefeat();

        // A copy, because map events may change owners during the loop.
        foreach (var build in p.buildList.ToArray())
        {
            if (build.IdProp.Account != p.id)
                continue;
            SettleGuests(build, next: null);
            MakeNeutral(build);
        }

        p.buildList.Clear();
        foreach (var build in bList)
            LeaveAsGuest(build, p.id);

        foreach (var unit in p.unitList.Distinct().ToArray())
        {
            MessageUnit(unit, NewMessage(MessageEvent.Destroy));
            DestroyUnit(unit);
        }
        p.unitList.Clear();
        ChangeLeader(p.GetGroup());

        foreach (var other in pList)
        {
            if (!other.isPlayer)
                continue;
            if (other.IsEnemy(p.account))
                other.targetNumber--;
            else
                other.partnerNumber--;
        }
        _aiModule?.DestroyAgent(p.id);
    }

    /// <summary>What a team holds together takes the colours of its next player.</summary>
    private void ChangeLeader(int team)
    {
        if (!gMap.TryGetValue(team, out var at))
            return;
        var shared = pList[at];
        shared.account.Leader = LeaderOf(team);
        foreach (var build in shared.buildList)
            UpdateBuild(build, Changed(DefineType.Identity, build.GetIdentity()));
    }

    /// <summary>Who has fallen has no men, heroes or orders in any building.</summary>
    private void LeaveAsGuest(GameBuild build, int side)
    {
        var hadOrder = build.autoMaps.Remove(side);
        var hadTroops = ShareOf(build, side) >= 1;
        build.BattleProp.GroupHealth.Delete(side);
        var hadHeroes = build.Units.RemoveAll(hero => hero.GetAccountId() == side) > 0;
        if (!hadOrder && !hadTroops && !hadHeroes)
            return;
        var report = Changed(DefineType.AutoTarget, null);
        report.AddExtend(DefineType.GroupHealth);
        report.AddField(DefineType.UnitList, 0);
        UpdateBuild(build, report);
    }

    /// <summary>
    /// Before a building changes hands without a fight: the men of its next owner join the garrison, his partners' stay, and
    /// all others go home.
    /// </summary>
    private void SettleGuests(GameBuild build, GamePlayer? next)
    {
        foreach (var share in build.BattleProp.GroupHealth.Items.ToArray())
        {
            var troops = (int)share.Value!;
            if (GetPlayer(share.No) is not { } guest || guest != next && next?.IsPartner(guest.account) == true)
                continue;
            build.BattleProp.GroupHealth.Delete(share.No);
            if (guest == next)
                build.BattleProp.Health += troops;
            else if (troops >= 1)
                SendHome(build, guest.account, troops);
        }
    }

    /// <summary>To the nearest own building, on a way that leads past no enemy building.</summary>
    private void SendHome(GameBuild from, GameAccount account, int troops)
    {
        if (MakeUnit(account, from.GetPosition(), account.characterId, account.baseLevel, 1, troops) is not { } unit)
            return;
        var way = _roadModule.FindPath(
            from.GetPosition(),
            TroopRoads,
            isWanted: cell => FindBuild(cell) is { } build && build != from && build.IsSelf(unit),
            mayPass: cell => FindBuild(cell)?.IsEnemy(unit) != true
        );
        if (CanMarch(way, unit))
            StartMarch(unit, from, way);
    }

    /// <summary>Makes a building neutral. It keeps its troops; a base becomes a barracks one level lower.</summary>
    private void MakeNeutral(GameBuild build)
    {
        RevertCustomBuild(build);
        var report = Changed(DefineType.Identity, build.GetIdentity());
        build.MapProp.Identity = 0;
        build.MapProp.Group = 0;
        build.Account = null;
        build.IdProp.Account = 0;
        if (build.ParentKey == BuildFamily.Base)
        {
            build.ParentKey = BuildFamily.Train;
            report.AddField(DefineType.Key, build.MapProp.Key);
            if (build.ParentLevel >= 2 && !build.AbilityProp.Attr.FixedLevel)
                build.ParentLevel--;
            if (_gameDefineModule.GetBuild(BuildFamily.Train, build.ParentLevel) is { } row)
                build.MapProp.Key = row.Key;
            MessageBuild(build, NewMessage(MessageEvent.Upgrade));
        }

        report.AddField(DefineType.StrengthenId, build.strengthenId);
        build.strengthenId = 0;
        if (build.toolId > 0)
        {
            report.AddField(DefineType.ToolId, build.toolId);
            build.toolId = 0;
        }

        RestartTimers(build);
        CancelOrders(build, report);
        UpdateBuild(build, report);
    }

    /// <summary>
    /// Restarts a building's timers after a change of owner. A shield recovery in progress is cancelled.
    /// </summary>
    private void RestartTimers(GameBuild build)
    {
        if (TimingRow(build) is { RecoverTime: >= 1 } && build.LastRecoveryTime >= 1)
        {
            build.LastRecoveryTime = 0;
            MessageBuild(build, NewMessage(MessageEvent.Build));
        }
        else
        {
            build.LastRecoveryTime = GameTime;
        }

        build.LastDispatchTime = GameTime;
        build.LastBuildTime = GameTime;
        build.LastCoinTime = GameTime;
        build.LastAttackTime = GameTime;
    }

    /// <summary>A building's timings are in level row 1 of its definition.</summary>
    private BuildLevel? TimingRow(GameBuild build) =>
        _gameDefineModule.GetBuild(build.MapProp.Key)?.Levels is [_, var second, ..] ? second : null;
}
