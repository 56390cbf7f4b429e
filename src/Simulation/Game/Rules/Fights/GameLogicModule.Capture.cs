namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// A building changes hands: its new side gets it a level lower, without what the old one had put into it.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>The troop that rebels' buildings send.</summary>
    private const int RebelCharacter = 6;

    public void ChangeBuild(GameUnit unit, GameBuild build)
    {
        // A changed building is taken as what it was: else it would come back undiminished, with the badge of its old
        // side.
        RevertCustomBuild(build);
        var owner = GetPlayerId(build.Account);
        var report = Changed(DefineType.Identity, build.GetIdentity());
        report.AddField(DefineType.Group, build.GetGroup());
        build.Account = unit.Account;
        build.IdProp.Account = unit.GetAccountId();
        build.MapProp.Identity = unit.GetIdentity();
        build.MapProp.Group = unit.GetGroup();

        ChangeForm(unit, build, owner, report);
        Strip(build, GetPlayer(owner), report);
        RestartClocks(build);
        build.AbilityProp.BuffAbilityExtend.Clear();
        report.AddExtend(DefineType.BuffAbilityExtend);
        CancelTarget(build, report);
        CancelAuto(build, report);
        CancelDispatch(build, report);

        RemoveBuild(owner, build);
        if (GetPlayer(owner) is { live: false } beaten)
            CountKill(GetPlayer(unit.Account), beaten);

        if (build.Units.Count > 0)
        {
            report.AddField(DefineType.UnitList, 0);
            build.Units.Clear();
        }
        UpdateBuild(build, report);
        AddBuild(build.GetAccountId(), build);
        TryApplyAiInfinite(build, GetPlayer(build.GetAccountId()));
        MessageBuild(build, Say(MessageEvent.Occupy));
    }

    /// <summary>What becomes of the building: the first of these rules that applies.</summary>
    private void ChangeForm(GameUnit unit, GameBuild build, int owner, UpdateResult report)
    {
        var attr = build.AbilityProp.Attr;
        var taker = (Identity)unit.GetIdentity();
        if (attr.GroupOccupy)
        {
            if (build.GetGroup() >= 1)
                Belong(build, GetGroupPlayer(build.GetGroup()).account);
            Close(build, report);
        }
        else if (attr.NotOccupy)
        {
            build.MapProp.Identity = build.MapProp.Group = build.IdProp.Account = 0;
            build.Account = null;
            Close(build, report);
        }
        else if (taker == Identity.Rebel && !attr.NotUpgradable)
        {
            build.ActionType = MapAction.AttackNeighbours;
            build.characterId = RebelCharacter;
            build.LastDispatchTime = build.LastBuildTime = GameTime;
            TurnTo(BuildFamily.Rebel, 1, build, report);
        }
        else if (taker == Identity.Call)
        {
            build.status = GameBuildStatus.Destroy;
            MessageBuild(build, Say(MessageEvent.Destroy));
        }
        else if (build.ParentKey == BuildFamily.Rebel)
        {
            build.ActionType = build.characterId = 0;
            TurnTo(build.FixParentKey is { Length: > 0 } family ? family : BuildFamily.Train, 1, build, report);
        }
        else if (owner >= 1 && !attr.NotUpgradable)
        {
            TurnTo(
                build.ParentKey == BuildFamily.Base ? BuildFamily.Train : build.ParentKey,
                build.ParentLevel > 1 ? build.ParentLevel - 1 : build.ParentLevel,
                build,
                report
            );
        }
    }

    private void Close(GameBuild build, UpdateResult report)
    {
        report.AddField(DefineType.Open, true);
        build.status = GameBuildStatus.Close;
        MessageBuild(build, Say(MessageEvent.Close));
    }

    /// <summary>Another family, another level, unless the building's level is fixed.</summary>
    private void TurnTo(string family, int level, GameBuild build, UpdateResult report)
    {
        report.AddField(DefineType.Key, build.MapProp.Key);
        build.ParentKey = family;
        if (!build.AbilityProp.Attr.FixedLevel)
            build.ParentLevel = level;
        if (_gameDefineModule.GetBuild(family, build.ParentLevel) is { } row)
            build.MapProp.Key = row.Key;
        MessageBuild(build, Say(MessageEvent.Upgrade));
    }

    private void CountKill(GamePlayer? winner, GamePlayer beaten)
    {
        if (winner is not null)
        {
            winner.totalKills++;
            if (firstKillerId < 0)
            {
                firstKillerId = winner.id;
                Praise("FIRST_KILL", winner);
            }
        }
        notice?.Invoke(["kill", winner, beaten]);
    }

    /// <summary>Only maps that are decided by score count it.</summary>
    public void AddScore(int id, int score, Vector2Int p)
    {
        if (score != 0 && map is { EndType: "score" })
            GetPlayer(id)?.AddScore(Math.Abs(score));
    }
}
