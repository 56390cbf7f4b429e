namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Kiv;

/// <summary>A side leaves the match or is beaten.</summary>
public partial class GameLogicModule
{
    public void StopPlayer(GamePlayer p)
    {
        LogTools.Action("GameLogicModule StopPlayer, pid: {0}, live: {1}, isTarget: {2}", [p.id, p.live, p.isTarget]);
        if (!p.live || !p.isTarget)
            return;
        p.live = false;
        p.endTime = GameTime;

        // A copy: the map's events may hand buildings over in the middle of this.
        foreach (var build in p.buildList.ToArray())
        {
            if (build.IdProp.Account == p.id)
                Abandon(build);
        }

        p.buildList.Clear();

        foreach (var unit in p.unitList.Distinct().ToArray())
        {
            MessageUnit(unit, Say(MessageEvent.Destroy));
            DestroyUnit(unit);
        }
        p.unitList.Clear();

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

    /// <summary>
    /// The building keeps its troops and belongs to nobody. A base becomes a barracks of the level below.
    /// </summary>
    private void Abandon(GameBuild build)
    {
        RevertCustomBuild(build);
        var report = Changed(DefineType.Identity, build.GetIdentity());
        build.MapProp.Identity = build.MapProp.Group = 0;
        build.Account = null;
        if (build.ParentKey == BuildFamily.Base)
        {
            build.ParentKey = BuildFamily.Train;
            report.AddField(DefineType.Key, build.MapProp.Key);
            if (build.ParentLevel >= 2 && !build.AbilityProp.Attr.FixedLevel)
                build.ParentLevel--;
            if (_gameDefineModule.GetBuild(BuildFamily.Train, build.ParentLevel) is { } row)
                build.MapProp.Key = row.Key;
            MessageBuild(build, Say(MessageEvent.Upgrade));
        }

        report.AddField(DefineType.StrengthenId, build.strengthenId);
        build.strengthenId = 0;
        if (build.toolId > 0)
        {
            report.AddField(DefineType.ToolId, build.toolId);
            build.toolId = 0;
        }

        RestartClocks(build);
        CancelAuto(build, report);
        CancelTarget(build, report);
        CancelDispatch(build, report);
        UpdateBuild(build, report);
    }

    /// <summary>
    /// After a change of hands everything that a building does by the clock begins anew. One that repairs its shield
    /// starts without, as if just put up.
    /// </summary>
    private void RestartClocks(GameBuild build)
    {
        if (SecondLevel(build) is { RecoverTime: >= 1 } && build.LastRecoveryTime >= 1)
        {
            build.LastRecoveryTime = 0;
            MessageBuild(build, Say(MessageEvent.Build));
        }
        else
        {
            build.LastRecoveryTime = GameTime;
        }

        build.LastDispatchTime = build.LastBuildTime = build.LastCoinTime = build.LastAttackTime = GameTime;
    }

    /// <summary>A building's timings stand in the second level of its row.</summary>
    private BuildLevel? SecondLevel(GameBuild build) =>
        _gameDefineModule.GetBuild(build.MapProp.Key)?.Levels is [_, var second, ..] ? second : null;
}
