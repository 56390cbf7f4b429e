namespace Game;

using System.Globalization;
using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>The actions of a map's scripted events. Each changes the event's target building.</summary>
public partial class GameLogicModule
{
    private const int Rebels = (int)Identity.Rebel;
    private const int AltarCharacter = 5;

    /// <summary>
    /// The first parameter names the action. Returns true for every known action, even if it changed nothing.
    /// </summary>
    public bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams)
    {
        if (actionParams is null)
            return false;
        var action = Parameter(0);
        var detail = Parameter(1);
        var value = Parameter(2);
        if (action is not ("Rebellion" or "Sacrifice" or "AttrChange" or "TypeChange" or "Bindling" or "Buff"))
            return false;
        if (task.TargetEntity is not GameBuild build)
            return true;
        if (action == "AttrChange")
        {
            ChangeForce(build, ParseInt(value));
            return true;
        }

        if (!CanChangeByEvent(build.ParentKey))
            return true;
        switch (action)
        {
            case "Rebellion":
                MakeRebelCamp(build, ScaleToLevel(detail));
                break;
            case "Sacrifice":
                MakeAltar(build, ScaleToLevel(detail));
                break;
            case "TypeChange" when _gameDefineModule.Has<BuildDefine>(detail):
                ReplaceKind(build, _gameDefineModule.GetBuild(detail)!, Changed(DefineType.Key, build.MapProp.Key));
                break;
            case "Bindling":
                HandOver(build, ParseInt(detail));
                break;
        }
        return true;

        string Parameter(int at) => at < actionParams.Length ? TableValue.Text(actionParams[at]) : "";
        static int ParseInt(string text) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;
    }

    public static int ScaleToLevel(string scale) =>
        scale switch
        {
            "medium" => 2,
            "large" => 3,
            _ => 1,
        };

    /// <summary>Only barracks and towers can change kind or owner.</summary>
    public static bool CanChangeByEvent(string family) => family is BuildFamily.Train or BuildFamily.Tower;

    private void ChangeForce(GameBuild build, int amount)
    {
        var report = Changed(DefineType.Health, build.BattleProp.Health);
        build.BattleProp.Health = (int)Math.Clamp((long)build.BattleProp.Health + amount, 0, maxHealth);
        UpdateBuild(build, report);
    }

    /// <summary>The building becomes a rebel camp, which sends its troops against its neighbours.</summary>
    private void MakeRebelCamp(GameBuild build, int level)
    {
        if (_gameDefineModule.GetBuild(BuildFamily.Rebel, level) is not { } row)
            return;
        var owner = build.GetIdentity();
        var report = Changed(DefineType.Identity, build.GetIdentity());
        MakeNeutralDispatcher(build, owner, report, MapAction.AttackNeighbours, RebelCharacter);
        var rebels = GetPlayer(Rebels) ?? MakeNpc(Rebels, 0, isTarget: true);
        RefreshPlayerRelation();
        SetOwner(build, rebels.account);
        RemoveBuild(owner, build);
        AddBuild(Rebels, build);
        ReplaceKind(build, row, report);
    }

    /// <summary>The building becomes a neutral altar, which attacks everybody.</summary>
    private void MakeAltar(GameBuild build, int level)
    {
        if (_gameDefineModule.GetBuild(BuildFamily.Altar, level) is not { } row)
            return;
        var owner = build.GetAccountId();
        var report = Changed(DefineType.Identity, build.GetIdentity());
        MakeNeutralDispatcher(build, owner, report, MapAction.AttackAnybody, AltarCharacter);
        // Otherwise a side that has lost all its buildings would never be eliminated.
        RemoveBuild(owner, build);
        ReplaceKind(build, row, report);
    }

    private void MakeNeutralDispatcher(GameBuild build, int owner, UpdateResult report, int action, int character)
    {
        report.AddField(DefineType.Key, build.MapProp.Key);
        SettleGuests(build, next: null);
        CancelOrders(build, report);
        GiveBackBadge(build, GetPlayer(owner), report);
        build.Account = null;
        build.IdProp.Account = 0;
        build.MapProp.Identity = 0;
        build.MapProp.Group = 0;
        build.ActionType = action;
        build.characterId = character;
        build.characterLevel = 0;
        build.LastDispatchTime = GameTime;
        build.LastBuildTime = GameTime;
    }

    private void ReplaceKind(GameBuild build, BuildDefine row, UpdateResult report)
    {
        SetKind(build, row);
        build.strengthenId = 0;
        ReportUpgrade(build, report);
    }

    /// <summary>Gives the building to a live player.</summary>
    private void HandOver(GameBuild build, int id)
    {
        if (id is < 1 or > 8 || build.IdProp.Account == id || GetPlayer(id) is not { live: true } player)
            return;
        var report = Changed(DefineType.Identity, build.GetIdentity());
        report.AddField(DefineType.Group, build.GetGroup());
        GiveBackBadge(build, GetPlayer(build.IdProp.Account), report);
        SettleGuests(build, player);
        CancelOrders(build, report);
        RemoveBuild(build.IdProp.Account, build);
        SetOwner(build, player.account);
        TryApplyAiInfinite(build, player);
        UpdateBuild(build, report);
        AddBuild(player.id, build);
        MessageBuild(build, NewMessage(MessageEvent.Occupy));
    }
}
