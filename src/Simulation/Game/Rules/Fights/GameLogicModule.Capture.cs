namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// The capture of a building. It usually drops one level and loses its strengthening, badge and orders.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>The character whose troops rebel camps send.</summary>
    private const int RebelCharacter = 6;

    public void ChangeBuild(GameUnit unit, GameBuild build)
    {
        // Revert a temporary form first. Otherwise the building would later return at full level, with its old owner's
        // badge.
        RevertCustomBuild(build);
        var owner = GetPlayerId(build.Account);
        var report = Changed(DefineType.Identity, build.GetIdentity());
        report.AddField(DefineType.Group, build.GetGroup());
        // Of the troops, not of their side: wandering troops may have none.
        build.Account = unit.Account;
        build.IdProp.Account = unit.GetAccountId();
        build.MapProp.Identity = unit.GetIdentity();
        build.MapProp.Group = unit.GetGroup();

        ChangeForm(unit, build, owner, report);
        report.AddField(DefineType.StrengthenId, build.strengthenId);
        build.strengthenId = 0;
        GiveBackBadge(build, GetPlayer(owner), report);
        RestartTimers(build);
        build.AbilityProp.BuffAbilityExtend.Clear();
        report.AddExtend(DefineType.BuffAbilityExtend);
        CancelOrders(build, report);

        RemoveBuild(owner, build, GetPlayer(unit.Account));

        if (build.Units.Count > 0)
        {
            report.AddField(DefineType.UnitList, 0);
            build.Units.Clear();
        }
        UpdateBuild(build, report);
        AddBuild(build.GetAccountId(), build);
        TryApplyAiInfinite(build, GetPlayer(build.GetAccountId()));
        MessageBuild(build, NewMessage(MessageEvent.Occupy));
    }

    /// <summary>
    /// How many troops of a player will be left once they have taken the building. A guess: it makes troops until they come,
    /// and nobody else joins the fight.
    /// </summary>
    /// <param name="cells">on their way</param>
    public int SurvivorsOfCapture(GameBuild build, int troops, int cells)
    {
        const int FootmanPerCell = 1400;
        var seconds = cells * FootmanPerCell / 1000;
        return troops - TroopQueries.LossesAgainst(build, seconds, GetProductionAccelBonus());
    }

    /// <summary>Decides the captured building's new form. The first matching rule applies.</summary>
    private void ChangeForm(GameUnit unit, GameBuild build, int owner, UpdateResult report)
    {
        var attr = build.AbilityProp.Attr;
        var captor = (Identity)unit.GetIdentity();
        if (attr.GroupOccupy)
        {
            if (build.GetGroup() >= 1)
                SetOwner(build, GetGroupPlayer(build.GetGroup()).account);
            Close(build, report);
        }
        else if (attr.NotOccupy)
        {
            build.MapProp.Identity = 0;
            build.MapProp.Group = 0;
            build.IdProp.Account = 0;
            build.Account = null;
            Close(build, report);
        }
        else if (captor == Identity.Rebel && !attr.NotUpgradable)
        {
            build.ActionType = MapAction.AttackNeighbours;
            build.characterId = RebelCharacter;
            build.LastDispatchTime = GameTime;
            build.LastBuildTime = GameTime;
            TurnTo(BuildFamily.Rebel, 1, build, report);
        }
        else if (captor == Identity.Call)
        {
            build.status = GameBuildStatus.Destroy;
            MessageBuild(build, NewMessage(MessageEvent.Destroy));
        }
        else if (build.ParentKey == BuildFamily.Rebel)
        {
            build.ActionType = 0;
            build.characterId = 0;
            var former = build.FixParentKey is { Length: > 0 } family ? family : BuildFamily.Train;
            TurnTo(former, 1, build, report);
        }
        else if (owner >= 1 && !attr.NotUpgradable)
        {
            var family = build.ParentKey == BuildFamily.Base ? BuildFamily.Train : build.ParentKey;
            var level = build.ParentLevel > 1 ? build.ParentLevel - 1 : build.ParentLevel;
            TurnTo(family, level, build, report);
        }
    }

    private void Close(GameBuild build, UpdateResult report)
    {
        report.AddField(DefineType.Open, true);
        build.status = GameBuildStatus.Close;
        MessageBuild(build, NewMessage(MessageEvent.Close));
    }

    /// <summary>Changes the family, and the level unless that is fixed.</summary>
    private void TurnTo(string family, int level, GameBuild build, UpdateResult report)
    {
        report.AddField(DefineType.Key, build.MapProp.Key);
        build.ParentKey = family;
        if (!build.AbilityProp.Attr.FixedLevel)
            build.ParentLevel = level;
        if (_gameDefineModule.GetBuild(family, build.ParentLevel) is { } row)
            build.MapProp.Key = row.Key;
        MessageBuild(build, NewMessage(MessageEvent.Upgrade));
    }

    private void Beat(GamePlayer eliminated, GamePlayer? winner)
    {
        if (!eliminated.live || !eliminated.isTarget)
            return;
        StopPlayer(eliminated, winner);
        if (winner is not null)
        {
            winner.totalKills++;
            if (firstKillerId < 0)
            {
                firstKillerId = winner.id;
                NotifyTag("FIRST_KILL", winner);
            }
        }
        notice?.Invoke(new MatchNotice.Kill(winner, eliminated));
    }

    /// <summary>Score counts only on maps with the "score" end rule.</summary>
    public void AddScore(int id, int score, Vector2Int p)
    {
        if (score != 0 && map is { EndType: "score" })
            GetPlayer(id)?.AddScore(Math.Abs(score));
    }
}
