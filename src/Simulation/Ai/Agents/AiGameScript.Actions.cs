namespace Game.AiScript;

using Game.Basics;
using Game.Defines;
using Kiv;

/// <summary>
/// The actions of a round: reinforce an expansion, upgrade, help weak buildings and supply the front.
/// </summary>
public sealed partial class AiGameScript
{
    /// <summary>A building below this share of its capacity needs help.</summary>
    private const float LowFill = 0.6f;

    private void ExecuteOneAction()
    {
        List<GameBuild> available =
        [
            .. AliveBuilds.Where(build =>
                !_usedBuilds.Contains(build.IdProp.Id) && _buildCooldown.GetValueOrDefault(build.IdProp.Id) <= Now
            ),
        ];
        if (available.Count == 0)
            return;

        if (
            _currentStrategy == AiBehavior.Expansion
            && _roundTarget is { } target
            && available.Find(build => build.Builds.Contains(target)) is { } next
        )
        {
            _usedBuilds.Add(next.IdProp.Id);
            SubmitAction(GameAction.MoreMove, Ids(next), target.IdProp.Id, 1f);
        }
        foreach (var build in available)
        {
            if (!_usedBuilds.Contains(build.IdProp.Id) && ProcessUpgrade(build))
                _usedBuilds.Add(build.IdProp.Id);
        }

        if (
            _currentStrategy == AiBehavior.Defense
            && available.Find(build => !_usedBuilds.Contains(build.IdProp.Id)) is { } idle
        )
        {
            _usedBuilds.Add(idle.IdProp.Id);
            ProcessDefense(idle);
        }
    }

    private void ExecuteMove(GameBuild build, GameBuild target, float pre)
    {
        var isStrong = IsUnowned(target)
            ? build.Troops > 1.2f * target.Troops
            : build.Troops >= _config.minHealthPercent * build.Capacity;
        if (!isStrong)
            return;
        // Troops are never sent into a team-mate's intact building; machines may be.
        if (!build.HasMachine && !build.IsSelf(target) && build.IsPartner(target) && !target.IsRuined)
            return;
        SubmitAction(GameAction.Move, build.GetId(), target.GetId(), pre);
    }

    /// <summary>Sends troops to the agent's emptiest other building.</summary>
    private void ExecuteFindHelp(GameBuild build)
    {
        if (Emptiest(OwnBuilds.Where(other => other != build && build.IsPartner(other)), below: LowFill) is { } weakest)
            ExecuteMove(build, weakest, _roundPre);
    }

    private void ProcessDefense(GameBuild build)
    {
        if (ProcessUpgrade(build))
            return;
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
            var retain = front.Fill switch
            {
                < 0.3f => 0.2f,
                < LowFill => 0.3f,
                _ => 0.5f,
            };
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

    private GameBuild? FindNearestFrontBuild(GameBuild from) =>
        AliveBuilds
            .Where(build => build != from && build.IsFront)
            .MinBy(build => HexCube.Distance(from.GetPosition(), build.GetPosition()));

    /// <summary>A front building tries with less than the full cost; the rules may refuse.</summary>
    private bool ProcessUpgrade(GameBuild build)
    {
        var attr = build.AbilityProp.Attr;
        if (build.IsFixed || build.strengthenId > 0)
            return false;
        var threshold = build.IsFront ? _config.upgradeThreshold : 1;
        if (build.ParentLevel >= 3)
        {
            if (threshold * attr.PowerUpdate > build.Troops)
                return false;
            SubmitAction(GameAction.PowerBuild, build.GetId());
            return true;
        }
        if (GetUpgradeTarget(build.MapProp.Key) is not { } type)
            return false;
        if (
            _core.GetModule<GameDefineModule>()?.GetBuild(type) is not { Levels: [var first, ..] }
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
            "flat" when _currentStrategy == AiBehavior.Attack => "ground",
            "watch" => _currentStrategy == AiBehavior.Attack ? "arrow" : "bunker",
            _ => GameLogicModule.NextForm(key),
        };
}
