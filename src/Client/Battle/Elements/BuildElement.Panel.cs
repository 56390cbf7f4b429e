namespace Game.Elements;

using Game.Basics;
using Game.Defines;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>What a building's plate says.</summary>
public partial class BuildElement
{
    private const int HighestLevel = 3;

    /// <summary>The plate while it is open.</summary>
    public BuildPanel? Panel { get; private set; }

    private bool IsOther => Global.IsOther(State.IdentityNumber);
    private bool HasLevels => !State.Attr.NotUpgradable && !IsOther;
    private bool EarnsGold =>
        State.Attr.CoinValue >= 1
        && GameCoreManager.single.MapConfig is not ({ GoldDisabled: true } or { ItemCardMode: true });

    /// <summary>The player may count these troops.</summary>
    public bool ShowHealth() => State.IsOnLocalSide || IsInSight && (Global.StatusShow || State.IdentityNumber == 0);

    public override bool GetPanelVisible(bool visible, bool view, bool area, int level) => view && area && level < 2;

    public override void ShowPanel()
    {
        Panel = OpenPanel<BuildPanel>($"{panelKey}Build");
        if (Panel is null)
            return;
        Panel.RefreshBuff(BuffManager.GetSimpleBuffList());
        RefreshPanelHead(Panel);
        RefreshPanel(Panel);
    }

    public override void HidePanel()
    {
        Panel?.Clear();
        Panel = null;
        base.HidePanel();
    }

    public override void SetLevel(int level)
    {
        if (level == 0)
            Panel?.FullShow();
        else
            Panel?.SimpleShow();
    }

    /// <summary>What kind of building it is, untranslated.</summary>
    public string KindName => GameCoreManager.single.Get<BuildDefine>(State.Key)?.Name ?? "";

    /// <summary>
    /// The figures that matter for its family, as a list of {"key", "value"}. Those of a building that the player may not count
    /// would tell its badge, its improvement and its owner's talents.
    /// </summary>
    public Json GetValue()
    {
        var attr = State.Attr;
        var list = Json.List();
        if (!ShowHealth())
            return list;
        var defense = attr.Defense;
        var isTree = State.Key == "hyTree";
        switch (isTree ? BuildFamily.Train : State.Family)
        {
            case BuildFamily.Base or BuildFamily.Train:
                list.Entry("defense", defense);
                if (attr.NotRecovery)
                    break;
                list.Entry("health", attr.RecoveryValue + (isTree ? Data.customOriginRecoveryValue : 0));
                list.Entry("time", Seconds(attr.RecoverySpeedResult));
                break;
            case BuildFamily.Altar or BuildFamily.Rebel:
                // Without a capacity: maps give them more troops than that.
                list.Entry("defense", defense).Entry("dispatch", attr.DispatchValue);
                return attr.DispatchSpeed > 0 ? list.Entry("time", Seconds(attr.DispatchSpeed)) : list;
            case BuildFamily.Tower:
                list.Entry("shoot", attr.Attack)
                    .Entry("time", Seconds(attr.AttackSpeedResult))
                    .Entry("defense", defense);
                break;
            case BuildFamily.Gate or BuildFamily.Wharf or "mine" or BuildFamily.Machine:
                list.Entry("defense", defense);
                break;
            default:
                return list;
        }
        return State.HasTroopLimit ? list.Entry("allHealth", State.AllHealth) : list;
    }

    private static string Seconds(int milliseconds) => $"{milliseconds / 1000f}s";

    /// <summary>What changes only with the owner or the kind of building.</summary>
    private void RefreshPanelHead(BuildPanel panel)
    {
        panel.Set(State.Identity, State.Group, State.Relation);
        panel.SetKey(State.Key, State.Family);
        if (State.ShowName.Length > 0)
            panel.SetTargetName(State.ShowName);
        else if (State is { Family: BuildFamily.Base, Account: { } owner } && !IsOther)
            panel.SetName(owner.Name, "", custom: false);
        else
            panel.SetName(State.Name, State.Mark, State.HasCustomName);
    }

    private void RefreshPanel(BuildPanel panel)
    {
        var attr = State.Attr;
        panel.ShowReady(State.ActionType is 5 or 6 || State.WaveWays.Length > 0);
        panel.SetReady(Data.LastDispatchTime, attr.DispatchSpeed);
        panel.ShowNotControl(attr.NotControl && State.Family is BuildFamily.Train or BuildFamily.Tower);
        panel.ShowFixedLevel(
            attr.FixedLevel
                && State.Family is BuildFamily.Train or BuildFamily.Tower or BuildFamily.Base or BuildFamily.Rebel
        );
        panel.ShowRepair(State.Status == GameBuildStatus.Damage);
        panel.SetAuto(State.OwnOrder is not null);

        var isKnown = ShowHealth();
        panel.ShowHealth(isKnown);
        if (isKnown)
        {
            panel.SetNum(
                State.Health,
                State.AllHealth,
                State.GuestTroops,
                State.LocalGuestTroops,
                State.Relation,
                State.Guest
            );
        }
        panel.ShieldHealth(State.ShieldHealth, isKnown ? State.AllShieldHealth : 0);
        panel.SetGateOpen(State.ShieldHealth == 0);
        panel.ShowStrengthen(isKnown && State.StrengthenId > 0);
        panel.ShowTool(isKnown && State.ToolId > 0, State.ToolId);
        panel.ShowHero(isKnown && State.Heroes.Length > 0);
        panel.ShowLevel(isKnown && HasLevels);
        panel.SetLevel(State.Level);
        panel.ShowHealthTime(State.IsSelf && attr.RecoverySpeed > 0 && State.Health < State.AllHealth);
        panel.ShowCoinTime(State.IsSelf && EarnsGold);
        RefreshUpgradeMarks(panel);
        RefreshWorkTimers(panel, isKnown && State.Status != GameBuildStatus.Damage);
    }

    private void RefreshUpgradeMarks(BuildPanel panel)
    {
        var mayGrow = State.IsSelf && HasLevels && State.Family != BuildFamily.Gate && State.StrengthenId < 1;
        var isGrown = State.Level == HighestLevel;
        panel.ShowLevelUp(mayGrow && !isGrown && !State.Attr.FixedLevel && State.Health >= State.Attr.Need);
        panel.ShowPowerUp(mayGrow && isGrown && State.Health >= State.StrengthenCost);
    }

    /// <summary>A gate mends itself, rebels gather, a yard builds its machine.</summary>
    private void RefreshWorkTimers(BuildPanel panel, bool isWorking)
    {
        var hasWork =
            isWorking
            && State is { Account: not null, Family: BuildFamily.Gate or BuildFamily.Rebel or BuildFamily.Machine };
        var times = hasWork ? GameCoreManager.single.GetBuild(State.Key)?.Levels.ElementAtOrDefault(1) : null;
        if (State.Family == BuildFamily.Gate && times is { RecoverTime: > 0 } && Data.LastRecoveryTime > 0)
            panel.SetWaitTime(Data.LastRecoveryTime, times.RecoverTime);
        else if (State.Family == BuildFamily.Rebel && times is { BuildTime: > 0 })
            panel.SetWaitTime(Data.LastBuildTime, times.BuildTime);
        else
            panel.ShowWait(false);

        if (State is { Family: BuildFamily.Machine, Relation: Relation.Self } && times is { BuildTime: > 0 })
            panel.ShowMachine(Data.LastBuildTime, times.BuildTime);
        else
            panel.HideMachine();
    }

    /// <summary>These clocks start anew without a report, so their start is read from the live object.</summary>
    private void RefreshIncomeTimers(BuildPanel panel)
    {
        if (!State.IsSelf)
            return;
        panel.SetHealthTime(Data.LastRecoveryTime, State.Attr.RecoverySpeedResult);
        panel.SetCoinTime(Data.LastCoinTime, Data.CoinInterval);
    }
}
