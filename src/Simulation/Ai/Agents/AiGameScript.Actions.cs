namespace Game.AiScript;

using Game.Basics;
using Game.Defines;

/// <summary>The actions of a round: beat off a hero, attack until nothing can be taken, then upgrade and supply the front.</summary>
public sealed partial class AiGameScript
{
    /// <summary>A building above this share of its capacity gets no more troops.</summary>
    private const float HighFill = 0.7f;
    private const float SupplyShare = 0.8f;

    /// <summary>Returns false if there was nothing to do.</summary>
    private bool ExecuteOneAction()
    {
        if (Sally())
            return true;
        _attacks = _attacks && Attack();
        if (_attacks)
            return true;
        var upgrades = false;
        foreach (var build in AliveBuilds)
            upgrades |= IsAvailable(build) && ProcessUpgrade(build);
        return upgrades || Supply();
    }

    private bool Sally()
    {
        if (new SallyPlanner(_aiInfo.player, _core).Search() is not { } march)
            return false;
        SubmitAction(GameAction.MoveByPath, march);
        return true;
    }

    /// <summary>It has not sent troops in this round, and no command has named it for a while.</summary>
    private bool IsAvailable(GameBuild build) =>
        !_usedBuilds.Contains(build.IdProp.Id) && _buildCooldown.GetValueOrDefault(build.IdProp.Id) <= Now;

    /// <summary>A front building keeps a part of its troops: it upgrades only when it can spare the cost.</summary>
    private bool ProcessUpgrade(GameBuild build)
    {
        if (build.IsFixed || build.strengthenId > 0)
            return false;
        if (build.ParentLevel >= 3)
        {
            if (!Logic.CanPowerBuild(build))
                return false;
            SubmitAction(GameAction.PowerBuild, build.GetId());
            return true;
        }

        var spare = build.IsFront ? _config.upgradeThreshold * build.Troops : build.Troops;
        if (
            GetUpgradeTarget(build.MapProp.Key) is not { } type
            || Tables.GetBuild(type) is not { Levels: [var first, ..] }
            || first.Attr.Need > spare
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
            "base" => "camp",
            "train" => "house",
            "tower" => "guard",
            "flat" when _currentStrategy == AiBehavior.Attack => "ground",
            "watch" => _currentStrategy == AiBehavior.Attack ? "arrow" : "bunker",
            _ => _core.GetModule<GameDefineModule>()?.GetBuild(key) is { ParentLevel: > 0 } row
                ? row.DefaultNext
                : null,
        };

    /// <summary>A nearly full building behind the front sends troops to the nearest front building with room.</summary>
    private bool Supply()
    {
        OrderedDictionary<GameBuild, int>? incoming = null;
        foreach (var build in AliveBuilds)
        {
            if (!IsAvailable(build) || build.HasEnemy || !TroopQueries.IsNearlyFull(build))
                continue;
            if (build.Nearest(IsOwnIntact, NeedsTroops) is not { } front)
                continue;
            _usedBuilds.Add(build.IdProp.Id);
            SubmitAction(GameAction.Move, build.GetId(), front.GetId(), SupplyShare);
            return true;
        }
        return false;

        bool NeedsTroops(GameBuild front)
        {
            if (!front.HasEnemy || front.Fill >= HighFill)
                return false;
            incoming ??= TroopQueries.IncomingTroops(Logic, _aiInfo.player.IsSelf);
            return front.Troops + incoming.GetValueOrDefault(front) < HighFill * front.Capacity;
        }
    }

    private bool IsOwnIntact(GameBuild build) => build.GetIdentity() == _aiInfo.player.GetIdentity() && !build.IsRuined;
}
