namespace project.game.component;

using Game.Managers;
using Game.Spaces;
using global::Core.Defines;
using global::Game.Defines;
using global::Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.game.define;
using project.game.request;
using static StandingOrder;

/// <summary>The menu of a clicked building.</summary>
public sealed class BuildMenu : HudPart
{
    /// <summary>What each upgrade costs in troops, its name, and what it brings.</summary>
    [StateKey]
    public const string MENU_NUMBER = "menuNumber",
        MENU_NAME = "menuName",
        MENU_DESC = "menuDesc";

    /// <summary>The badge on the clicked building.</summary>
    [StateKey]
    public const string MENU_TOOL = "menuTool";

    [StateKey]
    private const string SELF_MENU_SHOW = "selfMenuShow",
        PARTENT_MENU_SHOW = "partentMenuShow",
        ENUMY_MENU_SHOW = "enumyMenuShow",
        MENU_BUILD = "menuBuild",
        MENU_VALUE = "menuValue",
        MENU_UPGRADES = "menuUpgrades",
        POWER_KEY = "powerKey",
        POWER_SHOW = "powerShow",
        MAX_SHOW = "maxShow",
        REPAIR_SHOW = "repairShow",
        REPAIR_REFUSAL = "repairRefusal",
        ALL_SHOW = "allShow",
        SIEGE_SHOW = "siegeShow",
        AERIAL_SHOW = "aerialShow",
        BLOCKADE_SHOW = "blockadeShow",
        ALL_MOVE_SHOW = "allMoveShow",
        ALL_MOVE_COOL_TIME = "allMoveCoolTime",
        ALL_MOVE_COOL_TIME_END = "allMoveCoolTimeEnd",
        AUTO_SHOW = "autoShow",
        AUTO_TYPE = "autoType",
        AUTO_VALUE = "autoValue",
        MENU_ORDER_IDLE = "menuOrderIdle";

    /// <summary>In the clicked building.</summary>
    [StateKey]
    private const string POWER_NAME = "powerName",
        POWER_DESC = "powerDesc",
        POWER_NUMBER = "powerNumber",
        HEROES = "heroes",
        NOT_UPGRADABLE = "notUpgradable";

    /// <summary>In the clicked building: when its temporary form ends, in game time.</summary>
    [StateKey]
    public const string FORM_ENDS = "formEnds";

    [EventKey]
    private const string MENU_ACTION = "menuAction",
        AUTO_HANDLE = "autoHandle",
        ALL_MOVE = "allMove";

    /// <summary>Whoever presses Escape so soon after the menu has closed by itself has not seen that yet.</summary>
    private const double SecondsToNotice = 1;

    private double _closedAt = double.MinValue;

    public const string REFRESH_MENU = "refreshMenu";
    public const string Power = "power";
    private const string Tool = "tool";
    private const string Rebuild = "rebuild";

    private static readonly string[] MenuFlags =
    [
        POWER_SHOW,
        MAX_SHOW,
        ALL_MOVE,
        AUTO_SHOW,
        REPAIR_SHOW,
        SELF_MENU_SHOW,
        ENUMY_MENU_SHOW,
        PARTENT_MENU_SHOW,
    ];

    public BuildMenu(HandleComponent hud)
        : base(hud)
    {
        State.With(ALL_MOVE_COOL_TIME, 8).With(ALL_MOVE_COOL_TIME_END, 0);
        Page.Receive(CoreSystemMessage.ClickBuild, (Json building) => Open(building));
        Page.Receive(CoreSystemMessage.Click, OnMapClick);
        Page.Receive(CoreSystemMessage.ChangeMove, Close);
        Page.OnClick(MENU_ACTION, (string action) => Choose(action));
        Page.OnClick(AUTO_HANDLE, (string option) => ChooseOrder(option));
    }

    public bool IsOpen => State[SELF_MENU_SHOW].Flag || State[PARTENT_MENU_SHOW].Flag || State[ENUMY_MENU_SHOW].Flag;

    /// <summary>The building that was clicked last, as the map described it. Its troops follow the reports.</summary>
    public Json Clicked => State[MENU_BUILD];

    public byte[] ClickedCell => Cell(Clicked["id"]);

    protected internal override void OnMatchReady() => ReadPrices();

    protected internal override void Close()
    {
        // Called in every frame of a pan, so refresh only when a menu was open.
        if (IsOpen)
        {
            _closedAt = Stage.Clock.RealTime;
            Page.RefreshUI();
        }
        foreach (var flag in MenuFlags)
            State[flag] = false;
    }

    /// <summary>False when Escape was meant for something else. A menu that closed just before the key was meant too.</summary>
    public bool CloseByEscape()
    {
        var wasMeant = IsOpen || Stage.Clock.RealTime - _closedAt < SecondsToNotice;
        Close();
        _closedAt = double.MinValue;
        return wasMeant;
    }

    /// <summary>Updates the open menu, or closes it when the building has changed its owner or its type.</summary>
    /// <param name="row">a building of the player, as the match has reported it</param>
    public void Follow(Json row)
    {
        if (!IsOpen || row[BuildInfoSimple.Id].Text != Clicked["id"].Text)
            return;
        var wasOwn = State[SELF_MENU_SHOW].Flag;
        var isOwn = row[BuildInfoSimple.Show].Flag;
        if (!wasOwn && !isOwn)
            return;
        if (wasOwn != isOwn || row[BuildInfoSimple.Key].Text != Clicked["key"].Text)
        {
            Close();
            return;
        }
        Clicked["health"] = row[BuildInfoSimple.Health];
        MarkUnaffordable();
        MarkRepair();
        Page.RefreshChildUI(REFRESH_MENU);
    }

    /// <summary>The actions that the menu and the list of buildings share.</summary>
    public void Improve(byte[] cell, string action)
    {
        if (action == Tool)
            PlayerRequest.LevelUpItem(cell, Ignore);
        else if (action == Power)
            PlayerRequest.PowerBuild(cell, Ignore);
        else if (Tables.Has<BuildDefine>(action))
            PlayerRequest.ChangeBuild(cell, action, OnSuccess(() => Page.Trigger(HandleComponent.Event.BuildUp)));
    }

    /// <summary>It can only be strengthened any more.</summary>
    public static bool IsFullyGrown(BuildDefine row) => row.Next.Length == 0 && row.DefaultStrengthen > 0;

    public void ShowBadge(int toolId) =>
        State[MENU_TOOL] = toolId >= 1 ? Define.GetRefererData(ToolData.type, $"{toolId}") : Json.Object();

    private void OnMapClick()
    {
        Close();
        Play(SoundType.Click);
    }

    private void ReadPrices()
    {
        var prices = State[MENU_NUMBER] = Json.Object();
        var names = State[MENU_NAME] = Json.Object();
        var descriptions = State[MENU_DESC] = Json.Object();
        var strengthenings = GameSingleManager.single.GetBuildConfig();
        foreach (var (kind, row) in Define.GetRefererData(BuildKeyData.type).Members)
        {
            prices[kind] = Tables.Get<BuildDefine>(kind)?.Levels[0].Attr.Need ?? 0;
            names[kind] = row[BuildInfo.Name];
            descriptions[kind] = row[BuildInfo.Desc];
            if (!strengthenings.TryGetValue(kind, out var id))
                continue;
            var strengthening = Define.GetRefererData(StrengthenData.type, $"{id}");
            var powerKey = row[BuildInfo.PowerKey].Text;
            prices[powerKey] = strengthening["consume"][0]["number"].Int;
            names[powerKey] = strengthening["name"];
            descriptions[powerKey] = strengthening["desc"];
        }
    }

    private void Open(Json building)
    {
        Close();
        CloseOthers();
        var row = Define.GetRefererData(BuildKeyData.type, building["key"].Text);
        var powerKey = row[BuildInfo.PowerKey].Text;
        State[MENU_BUILD] = building
            .Copy()
            .With("name", row[BuildInfo.Name])
            .With("desc", row[BuildInfo.Desc])
            .With(
                HEROES,
                Json.List(building[HEROES].Select(hero => Define.GetRefererData(UnitKeyData.type, hero.Text)))
            )
            .With(POWER_NUMBER, State[MENU_NUMBER][powerKey])
            .With(POWER_NAME, State[MENU_NAME][powerKey])
            .With(POWER_DESC, State[MENU_DESC][powerKey]);
        State[POWER_KEY] = powerKey;
        State[MENU_VALUE] = Json.List(
            building["value"]
                .Select(figure =>
                    figure.Copy().With("name", $"PLATE_{figure["key"].Text}").With("value", Plates.TextOf(figure))
                )
        );
        State[ALL_MOVE_SHOW] = false;
        ShowBadge(building["toolId"].Int);
        ShowStandingOrder(building);
        if (building["isSelf"].Flag)
            OfferOwnActions(building);
        else
            OfferMarches(building["isPartner"].Flag);
        MarkUnaffordable();
        Page.RefreshUI();
    }

    private void OfferOwnActions(Json building)
    {
        var isFixed = building["fixedLevel"].Flag;
        var upgrades = State[MENU_UPGRADES] = Json.List();
        if (!building[NOT_UPGRADABLE].Flag && Tables.Get<BuildDefine>(building["key"].Text) is { } row)
        {
            foreach (var kind in isFixed ? [] : row.Next)
                upgrades.Add(DescribeUpgrade(kind, action: row.ParentLevel == 0 ? Rebuild : kind));
            State[POWER_SHOW] = IsFullyGrown(row) && !building["isPower"].Flag;
            State[MAX_SHOW] = IsFullyGrown(row) && building["isPower"].Flag;
        }
        if (!building["notControl"].Flag && !isFixed)
        {
            var family = building["parentKey"].Text;
            if (Tables.ConversionOf(family) is { } other)
                upgrades.Add(DescribeUpgrade(other.Key, action: other.Key).With("isConversion", true));
            State[REPAIR_SHOW] = family == BuildFamily.Gate;
            MarkRepair();
        }
        State[SELF_MENU_SHOW] = true;
    }

    private Json DescribeUpgrade(string kind, string action) =>
        Json.Object()
            .With("key", kind)
            .With("name", State[MENU_NAME][kind])
            .With("desc", State[MENU_DESC][kind])
            .With("price", State[MENU_NUMBER][kind])
            .With("action", action);

    /// <summary>An entry that cannot be paid can still be pressed, and says why.</summary>
    private void MarkUnaffordable()
    {
        foreach (var upgrade in State[MENU_UPGRADES])
            upgrade["isShort"] = upgrade["price"].Int > Clicked["health"].Int;
    }

    private void MarkRepair() =>
        State[REPAIR_REFUSAL] = State[REPAIR_SHOW].Flag
            ? PlayerService.single.RefuseRepair(MathTools.ToVector2(ClickedCell))
            : "";

    /// <summary>Machines go against neutral buildings too.</summary>
    private void OfferMarches(bool isPartner)
    {
        State[ALL_SHOW] = true;
        State[SIEGE_SHOW] = !isPartner;
        State[AERIAL_SHOW] = !isPartner;
        State[BLOCKADE_SHOW] = !isPartner;
        State[isPartner ? PARTENT_MENU_SHOW : ENUMY_MENU_SHOW] = true;
    }

    private void ShowStandingOrder(Json building)
    {
        var mode = building[AUTO_TYPE].Text.ToLowerInvariant();
        State[AUTO_SHOW] = building["isAuto"].Flag;
        if (!Choices.ContainsKey(mode))
            return;
        State[AUTO_TYPE] = mode;
        MarkOrder(new(mode, building[AUTO_VALUE].Int));
    }

    private void MarkOrder(StandingOrder order)
    {
        State[AUTO_VALUE] = $"{order.Mode}{Array.IndexOf(Choices[order.Mode], order.Value) + 1}";
        Set(MENU_ORDER_IDLE, !order.SendsFrom(Clicked["room"].Int));
    }

    private void Choose(string action)
    {
        Close();
        switch (action)
        {
            case Rebuild:
                PlayerRequest.UpdateLevel(
                    Clicked["id"].Text,
                    OnSuccess(() => Page.Trigger(HandleComponent.Event.BuildUp))
                );
                break;
            case "repair":
                PlayerRequest.Repair(ClickedCell, Ignore);
                break;
            case "cancelAuto":
                PlayerRequest.CancelAuto(ClickedCell, Ignore);
                break;
            case "all":
                PlayerRequest.AllMove(ClickedCell, OnSuccess(() => Page.Trigger(HandleComponent.Event.GoTo)));
                if (KeepsChoices)
                    GameSingleManager.single.SetGuideDone(Global.AllOutGuide);
                break;
            case "select":
                Hud.Get<BadgePanel>().Open();
                break;
            case SelfInfo.Siege or SelfInfo.Aerial or SelfInfo.Blockade:
                Hud.Get<MachinePanel>().Open(action, ClickedCell);
                break;
            default:
                Improve(ClickedCell, action);
                break;
        }
    }

    /// <summary>"setTime" and its like turn the page of options; "timer1" to "retain4" change the order.</summary>
    private void ChooseOrder(string option)
    {
        switch (option)
        {
            case "setTime":
                Set(AUTO_TYPE, Timer);
                break;
            case "setNumber":
                Set(AUTO_TYPE, Number);
                break;
            case "setRetain":
                Set(AUTO_TYPE, Retain);
                break;
            case [.. var mode, >= '1' and <= '4' and var digit] when Choices.TryGetValue(mode, out var values):
                var order = new StandingOrder(mode, values[digit - '1']);
                PlayerRequest.SetAuto(ClickedCell, mode, order.Value, OnSuccess(() => MarkOrder(order)));
                break;
        }
    }
}
