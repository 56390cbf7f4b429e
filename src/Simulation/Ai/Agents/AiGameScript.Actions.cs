namespace Game.AiScript;

using Game.Basics;
using Kiv;

/// <summary>
/// The actions of a round: beat off a hero, take the next neutral building, upgrade, help weak buildings and supply the
/// front.
/// </summary>
public sealed partial class AiGameScript
{
    /// <summary>Returns false if there was nothing to do.</summary>
    private bool ExecuteOneAction()
    {
        if (Sally() || SendGuests())
            return true;
        CancelOrders();
        // One building after the other, or all the men would go to the first.
        if (_currentStrategy == AiBehavior.Expansion && FindExpansionTarget() is { } target && Dispatch(target))
            return true;

        var hasActed = false;
        foreach (var build in AliveBuilds.Where(IsAvailable))
        {
            if (!ProcessUpgrade(build))
                continue;
            _usedBuilds.Add(build.IdProp.Id);
            hasActed = true;
        }
        if (_currentStrategy != AiBehavior.Defense || AliveBuilds.FirstOrDefault(IsAvailable) is not { } idle)
            return hasActed;
        _usedBuilds.Add(idle.IdProp.Id);
        ProcessDefense(idle);
        return true;
    }

    private bool Sally()
    {
        if (new SallyPlanner(_aiInfo.player, _core).Search() is not { } march)
            return false;
        SubmitAction(GameAction.MoveByPath, march);
        return true;
    }

    /// <summary>Troops that have come to a partner's building, as after he took it first, attack from there.</summary>
    private bool SendGuests()
    {
        foreach (var build in Logic.BuildList.Where(build => !_aiInfo.player.IsSelf(build) && IsAvailable(build)))
        {
            var guests = GameLogicModule.TroopsOf(_aiInfo.player.account, build);
            if (guests < TroopQueries.FewestToSend)
                continue;
            if (build.Builds.Find(next => IsIntactEnemy(next) && ForceFor(next) <= guests) is not { } target)
                continue;
            SubmitAction(GameAction.MoreMove, Ids(build), target.IdProp.Id, 1f);
            return true;
        }
        return false;
    }

    /// <summary>It has not acted in this round, and no command has named it for a while.</summary>
    private bool IsAvailable(GameBuild build) =>
        !_usedBuilds.Contains(build.IdProp.Id) && _buildCooldown.GetValueOrDefault(build.IdProp.Id) <= Now;

    /// <summary>Helps the emptiest building, and supplies the front from now on.</summary>
    private void ProcessDefense(GameBuild build)
    {
        ExecuteFindHelp(build);

        var id = build.IdProp.Id;
        if (!_config.autoDeployEnabled)
        {
            Log(
                "[AiScript.AutoDeploy] id={0} build={1} skip: autoDeployEnabled=false (difficulty={2})",
                _aiInfo.id,
                id,
                _config.difficulty
            );
        }
        else if (build.IsFront)
        {
            Log("[AiScript.AutoDeploy] id={0} build={1} skip: build 在前线", _aiInfo.id, id);
        }
        else if (FindNearestFrontBuild(build) is not { } front)
        {
            Log("[AiScript.AutoDeploy] id={0} build={1} skip: 找不到前线建筑", _aiInfo.id, id);
        }
        else if (build.autoMaps.ContainsKey(_aiInfo.id))
        {
            Log("[AiScript.AutoDeploy] id={0} build={1} skip: 已有 AutoMove", _aiInfo.id, id);
        }
        else
        {
            var retain = DecideRetainPercent(front);
            var keep = (int)(retain * build.Capacity);
            Log(
                "[AiScript.AutoDeploy] id={0} build={1} → front={2} retain={3:P0}({4}/{5}) FIRE",
                _aiInfo.id,
                id,
                front.IdProp.Id,
                retain,
                keep,
                build.Capacity
            );
            SubmitAction(GameAction.AutoMoreMove, Ids(build), front.GetId(), "retain", keep);
        }
    }

    /// <summary>Standing orders would go on after the front has moved, or has all the men that it can hold.</summary>
    private void CancelOrders()
    {
        foreach (var build in AliveBuilds)
        {
            if (build.autoMaps.GetValueOrDefault(_aiInfo.id)?.autoTarget is { } front && !NeedsSupply(front))
                SubmitAction(GameAction.CancelAuto, build.GetId());
        }
    }

    private static bool NeedsSupply(GameBuild build) => build.IsFront && build.Troops < build.Capacity;

    /// <summary>Sends troops to the emptiest other building of the agent.</summary>
    private void ExecuteFindHelp(GameBuild build)
    {
        if (Emptiest(AliveBuilds.Where(other => other != build), below: LowFill) is { } weakest)
            ExecuteMove(build, weakest, _roundPre);
    }

    private void ExecuteMove(GameBuild build, GameBuild target, float pre)
    {
        if (build.Troops >= _config.minHealthPercent * build.Capacity)
            SubmitAction(GameAction.Move, build.GetId(), target.GetId(), pre);
    }

    private GameBuild? FindNearestFrontBuild(GameBuild from) =>
        AliveBuilds
            .Where(build => build != from && NeedsSupply(build))
            .MinBy(build => HexCube.Distance(from.GetPosition(), build.GetPosition()));

    /// <summary>The share of its capacity that a building keeps: the emptier the front, the less.</summary>
    private static float DecideRetainPercent(GameBuild front) =>
        front.Fill switch
        {
            < 0.3f => 0.2f,
            < LowFill => 0.3f,
            _ => 0.5f,
        };

    /// <summary>A front building tries with less than the full cost; the rules may refuse.</summary>
    private bool ProcessUpgrade(GameBuild build)
    {
        // Who pays while enemies are near may lose the building.
        if (build.IsFixed || build.strengthenId > 0 || Logic.NeedsItsTroops(build))
            return false;
        if (build.ParentLevel >= 3)
        {
            if (!Logic.CanPowerBuild(build))
                return false;
            SubmitAction(GameAction.PowerBuild, build.GetId());
            return true;
        }
        var threshold = build.IsFront ? _config.upgradeThreshold : 1;
        if (
            GetUpgradeTarget(build.MapProp.Key) is not { } type
            || Tables.GetBuild(type) is not { Levels: [var first, ..] }
            || threshold * first.Attr.Need > build.Troops
        )
        {
            return false;
        }
        SubmitAction(GameAction.ChangeBuild, build.GetId(), type);
        return true;
    }

    private string? GetUpgradeTarget(string key) =>
        key switch
        {
            "camp" => "fort",
            "fort" => "castle",
            "house" => "flat",
            "flat" => _currentStrategy == AiBehavior.Attack ? "ground" : "mansion",
            "guard" => "watch",
            "watch" => _currentStrategy == AiBehavior.Attack ? "arrow" : "bunker",
            _ => null,
        };
}
