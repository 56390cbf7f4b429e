namespace Game;

using System.Globalization;
using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>What the scripted events of a map do to a building.</summary>
public partial class GameLogicModule
{
    private const int Rebels = (int)Identity.Rebel;
    private const int AltarCharacter = 5;

    /// <summary>
    /// The first parameter names the action. True for every known one, also when there was nothing to change.
    /// </summary>
    public bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams)
    {
        if (actionParams is null)
            return false;
        var what = Parameter(0);
        var detail = Parameter(1);
        var value = Parameter(2);
        if (what is not ("Rebellion" or "Sacrifice" or "AttrChange" or "TypeChange" or "Bindling" or "Buff"))
            return false;
        if (task.TargetEntity is not GameBuild build)
            return true;
        if (what == "AttrChange")
        {
            ChangeForce(build, Whole(value));
            return true;
        }

        // Only what players build changes its kind or its owner.
        if (build.ParentKey is not (BuildFamily.Train or BuildFamily.Tower))
            return true;
        switch (what)
        {
            case "Rebellion":
                Rebel(build, ScaleToLevel(detail));
                break;
            case "Sacrifice":
                Sacrifice(build, ScaleToLevel(detail));
                break;
            case "TypeChange" when _gameDefineModule.Has<BuildDefine>(detail):
                Rebuild(build, _gameDefineModule.GetBuild(detail)!, Changed(DefineType.Key, build.MapProp.Key));
                break;
            case "Bindling":
                HandOver(build, Whole(detail));
                break;
        }
        return true;

        string Parameter(int at) => at < actionParams.Length ? TableValue.Text(actionParams[at]) : "";
        static int Whole(string text) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }

    public static int ScaleToLevel(string scale) =>
        scale switch
        {
            "medium" => 2,
            "large" => 3,
            _ => 1,
        };

    private void ChangeForce(GameBuild build, int more)
    {
        var report = Changed(DefineType.Health, build.BattleProp.Health);
        build.BattleProp.Health = (int)Math.Clamp((long)build.BattleProp.Health + more, 0, maxHealth);
        UpdateBuild(build, report);
    }

    /// <summary>The building becomes a rebel camp, which sends its troops against its neighbours.</summary>
    private void Rebel(GameBuild build, int level)
    {
        if (_gameDefineModule.GetBuild(BuildFamily.Rebel, level) is not { } row)
            return;
        var owner = build.GetIdentity();
        var report = Changed(DefineType.Identity, build.GetIdentity());
        Defect(build, owner, report, MapAction.AttackNeighbours, RebelCharacter);
        if (GetPlayer(Rebels) is not { } rebels)
        {
            rebels = MakeNpc(Rebels, 0, isTarget: true);
            RefreshPlayerRelation();
        }
        Belong(build, rebels.account);
        RemoveBuild(owner, build);
        AddBuild(Rebels, build);
        Rebuild(build, row, report);
    }

    /// <summary>The building becomes an altar that belongs to nobody and attacks everybody.</summary>
    private void Sacrifice(GameBuild build, int level)
    {
        if (_gameDefineModule.GetBuild(BuildFamily.Altar, level) is not { } row)
            return;
        var owner = build.GetAccountId();
        var report = Changed(DefineType.Identity, build.GetIdentity());
        Defect(build, owner, report, MapAction.AttackAnybody, AltarCharacter);
        // Else a side that has lost everything would never be beaten.
        RemoveBuild(owner, build);
        Rebuild(build, row, report);
    }

    private void Defect(GameBuild build, int owner, UpdateResult report, int action, int character)
    {
        report.AddField(DefineType.Key, build.MapProp.Key);
        GiveBackBadge(build, GetPlayer(owner), report);
        build.Account = null;
        build.IdProp.Account = build.MapProp.Identity = build.MapProp.Group = 0;
        build.ActionType = action;
        build.characterId = character;
        build.characterLevel = 0;
        build.LastDispatchTime = build.LastBuildTime = GameTime;
    }

    private void Rebuild(GameBuild build, BuildDefine row, UpdateResult report)
    {
        build.MapProp.Key = row.Key;
        build.ParentKey = row.ParentKey;
        build.ParentLevel = row.ParentLevel;
        build.strengthenId = 0;
        ReportUpgrade(build, report);
    }

    /// <summary>A player who is still in the game gets the building.</summary>
    private void HandOver(GameBuild build, int id)
    {
        if (id is < 1 or > 8 || GetPlayer(id) is not { live: true } player)
            return;
        var report = Changed(DefineType.Identity, build.GetIdentity());
        report.AddField(DefineType.Group, build.GetGroup());
        GiveBackBadge(build, GetPlayer(build.IdProp.Account), report);
        RemoveBuild(build.IdProp.Account, build);
        Belong(build, player.account);
        UpdateBuild(build, report);
        AddBuild(id, build);
        MessageBuild(build, Say(MessageEvent.Occupy));
    }
}
