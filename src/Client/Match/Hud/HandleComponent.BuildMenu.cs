/*
 * Shows the menu of a building clicked on the map and turns the chosen entry into a request. The
 * click message leads to OpenMenu, which stores the building in the state, offers either the
 * actions on an own building or the marches against or to another's, and marks what is too dear. A
 * pressed entry reaches OnMenuAction, an order option OnOrderOption. RefreshMenuNumbers has to run
 * before a menu opens, since names and prices are looked up in its tables. Closing only clears
 * flags: the stored building stays readable through Clicked.
 */
namespace project.game.component;

using Game.Managers;
using Game.Spaces;
using global::Core.Defines;
using global::Game.Defines;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;
using static StandingOrder;

// The menu of a clicked building.
public sealed partial class HandleComponent
{
    /// <summary>
    /// These action names share one set of strings with the building keys. The menu compares them
    /// before it looks an action up as a building, so a building key must not equal one of them.
    /// </summary>
    private const string Power = "power";
    private const string Tool = "tool";
    private const string Rebuild = "rebuild";

    /// <summary>
    /// OfferOwnActions sets several of these only on some branches, so a flag missing here would
    /// carry over from the building clicked before. The march flags can stay out because
    /// OfferMarches assigns each of them on every call.
    /// </summary>
    private static readonly string[] MenuFlags =
    [
        Keys.PowerShow,
        Keys.MaxShow,
        Keys.AllMove,
        Keys.AutoShow,
        Keys.RepairShow,
        Keys.SelfMenuShow,
        Keys.EnumyMenuShow,
        Keys.PartentMenuShow,
    ];

    private static GameCoreManager Tables => GameCoreManager.single;

    /// <summary>The building that was clicked last, as the map described it. Its troops follow the reports.</summary>
    private Json Clicked => state[Keys.MenuBuild];

    private byte[] ClickedCell => Cell(Clicked["id"]);

    public bool IsMenuOpen =>
        state[Keys.SelfMenuShow].Flag || state[Keys.PartentMenuShow].Flag || state[Keys.EnumyMenuShow].Flag;

    public void CloseMenu()
    {
        // Called in every frame of a pan, so refresh only when a menu was open.
        if (IsMenuOpen)
            Page.RefreshUI();
        // Has to follow the test above, which reads three of these same flags.
        foreach (var flag in MenuFlags)
            state[flag] = false;
    }

    private void InitBuildMenu()
    {
        Page.Receive(CoreSystemMessage.ClickBuild, (Json building) => OpenMenu(building));
        Page.OnClick(Keys.MenuAction, (string action) => OnMenuAction(action));
        Page.OnClick(Keys.AutoHandle, (string option) => OnOrderOption(option));
    }

    /// <summary>Names, descriptions and prices in troops of all that a menu offers.</summary>
    private void RefreshMenuNumbers()
    {
        var prices = state[Keys.MenuNumber] = Json.Object();
        var names = state[Keys.MenuName] = Json.Object();
        var descriptions = state[Keys.MenuDesc] = Json.Object();
        var strengthenings = GameSingleManager.single.GetBuildConfig();
        foreach (var (kind, row) in Define.GetRefererData(BuildKeyData.type).Members)
        {
            // The price is the need of the first level; a kind without a building row costs 0.
            prices[kind] = Tables.Get<BuildDefine>(kind)?.Levels[0].Attr.Need ?? 0;
            names[kind] = row[BuildInfo.Name];
            descriptions[kind] = row[BuildInfo.Desc];
            if (!strengthenings.TryGetValue(kind, out var id))
                continue;
            var strengthening = Define.GetRefererData(StrengthenData.type, $"{id}");
            var powerKey = row[BuildInfo.PowerKey].Text;
            // Stored under the power key, beside the building kinds in the same table, so that a
            // strengthening is looked up like an upgrade. Only the first consume entry counts as
            // its price.
            prices[powerKey] = strengthening["consume"][0]["number"].Int;
            names[powerKey] = strengthening["name"];
            descriptions[powerKey] = strengthening["desc"];
        }
    }

    /// <summary>
    /// The order matters: CloseMenu clears the flags that later steps set, MenuBuild must be stored
    /// before ShowStandingOrder and MarkUnaffordable read it through Clicked, and the marking needs
    /// the upgrades already listed.
    /// </summary>
    private void OpenMenu(Json building)
    {
        CloseMenu();
        DeferChoice();
        var row = Define.GetRefererData(BuildKeyData.type, building["key"].Text);
        var powerKey = row[BuildInfo.PowerKey].Text;
        state[Keys.MenuBuild] = building
            .Copy()
            .With("name", row[BuildInfo.Name])
            .With(Keys.PowerNumber, state[Keys.MenuNumber][powerKey])
            .With(Keys.PowerName, state[Keys.MenuName][powerKey])
            .With(Keys.PowerDesc, state[Keys.MenuDesc][powerKey]);
        state[Keys.PowerKey] = powerKey;
        state[Keys.MenuValue] = Json.List(
            building["value"].Select(figure => figure.Copy().With("name", $"PLATE_{figure["key"].Text}"))
        );
        state[Keys.AllMoveShow] = false;
        state[Keys.InstallBuyShow] = false;
        SetMenuTool(building["toolId"].Int);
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
        var upgrades = state[Keys.MenuUpgrades] = Json.List();
        if (!building[Keys.NotUpgradable].Flag && Tables.Get<BuildDefine>(building["key"].Text) is { } row)
        {
            foreach (var kind in isFixed ? [] : row.Next)
            {
                // With a parent level of 0 the entry still shows the kind's name and price, but
                // sends "rebuild", which ends in UpdateLevel without naming a kind. Otherwise the
                // kind itself is sent and ends in ChangeBuild.
                upgrades.Add(DescribeUpgrade(kind, action: row.ParentLevel == 0 ? Rebuild : kind));
            }
            // For a fully grown building exactly one of these two flags is set: the offer to
            // strengthen it, or the sign that this has been done.
            state[Keys.PowerShow] = IsFullyGrown(row) && !building["isPower"].Flag;
            state[Keys.MaxShow] = IsFullyGrown(row) && building["isPower"].Flag;
        }
        if (!building["notControl"].Flag && !isFixed)
        {
            var family = building["parentKey"].Text;
            if (Tables.ConversionOf(family) is { } other)
                upgrades.Add(DescribeUpgrade(other.Key, action: other.Key).With("isConversion", true));
            state[Keys.RepairShow] = family == BuildFamily.Gate;
        }
        state[Keys.SelfMenuShow] = true;
    }

    private Json DescribeUpgrade(string kind, string action) =>
        Json.Object()
            .With("key", kind)
            .With("name", state[Keys.MenuName][kind])
            .With("desc", state[Keys.MenuDesc][kind])
            .With("price", state[Keys.MenuNumber][kind])
            .With("action", action);

    /// <summary>An entry that cannot be paid can still be pressed, and says why.</summary>
    private void MarkUnaffordable()
    {
        // Runs again when a report changes the health. The comparison is strict: with 30 health a
        // price of 30 can be paid, while 31 is short.
        foreach (var upgrade in state[Keys.MenuUpgrades])
            upgrade["isShort"] = upgrade["price"].Int > Clicked["health"].Int;
    }

    /// <summary>It can only be strengthened any more.</summary>
    private static bool IsFullyGrown(BuildDefine row) => row.Next.Length == 0 && row.DefaultStrengthen > 0;

    /// <summary>Machines go against neutral buildings too.</summary>
    private void OfferMarches(bool isPartner)
    {
        state[Keys.AllShow] = true;
        state[Keys.SiegeShow] = !isPartner;
        state[Keys.AerialShow] = !isPartner;
        state[Keys.BlockadeShow] = !isPartner;
        state[isPartner ? Keys.PartentMenuShow : Keys.EnumyMenuShow] = true;
    }

    private void ShowStandingOrder(Json building)
    {
        var mode = building[Keys.AutoType].Text.ToLowerInvariant();
        state[Keys.AutoShow] = building["isAuto"].Flag;
        // MarkOrder indexes OrderValues by the mode, so an unknown mode must stop here.
        if (!OrderValues.ContainsKey(mode))
            return;
        state[Keys.AutoType] = mode;
        MarkOrder(new(mode, building[Keys.AutoValue].Int));
    }

    private void MarkOrder(StandingOrder order)
    {
        // Builds the option's name from the mode and the value's place counted from 1: the second
        // value of "timer" gives "timer2". A value not in the list gives "timer0", which matches
        // no option.
        state[Keys.AutoValue] = $"{order.Mode}{Array.IndexOf(OrderValues[order.Mode], order.Value) + 1}";
        Set(Keys.MenuOrderIdle, !order.SendsFrom(Clicked["room"].Int));
    }

    private void SetMenuTool(int toolId) =>
        state[Keys.MenuTool] = toolId >= 1 ? Define.GetRefererData(ToolData.type, $"{toolId}") : Json.Object();

    private void OnMenuAction(string action)
    {
        // Clicked stays valid after this, so the cases below can still read the building's id.
        CloseMenu();
        switch (action)
        {
            case Rebuild:
                PlayerRequest.UpdateLevel(Clicked["id"].Text, OnSuccess(() => Page.Trigger(Event.BuildUp)));
                break;
            case "repair":
                PlayerRequest.Repair(ClickedCell, Ignore);
                break;
            case "cancelAuto":
                PlayerRequest.CancelAuto(ClickedCell, Ignore);
                break;
            case "all":
                PlayerRequest.AllMove(ClickedCell, Ignore);
                break;
            case "select":
                OpenBadges();
                break;
            case SelfInfo.Siege or SelfInfo.Aerial or SelfInfo.Blockade:
                OpenMachines(action, ClickedCell);
                break;
            default:
                Improve(ClickedCell, action);
                break;
        }
    }

    /// <summary>The actions that the menu and the list of buildings share.</summary>
    private void Improve(byte[] cell, string action)
    {
        // The cell is a parameter because the list of buildings passes that of its own row, not of
        // the clicked one. An action that is neither a name tested here nor a building key does
        // nothing.
        if (action == Tool)
            PlayerRequest.LevelUpItem(cell, Ignore);
        else if (action == Power)
            PlayerRequest.PowerBuild(cell, Ignore);
        else if (Tables.Has<BuildDefine>(action))
            PlayerRequest.ChangeBuild(cell, action, OnSuccess(() => Page.Trigger(Event.BuildUp)));
    }

    /// <summary>"setTime" and its like turn the page of options; "timer1" to "retain4" change the order.</summary>
    private void OnOrderOption(string option)
    {
        switch (option)
        {
            case "setTime":
                Set(Keys.AutoType, Timer);
                break;
            case "setNumber":
                Set(Keys.AutoType, Number);
                break;
            case "setRetain":
                Set(Keys.AutoType, Retain);
                break;
            // Splits off the last character: "timer3" gives mode "timer" and digit '3', hence
            // values[2]. This reverses the naming in MarkOrder. The digit range keeps the index
            // between 0 and 3, so each mode needs four values.
            case [.. var mode, >= '1' and <= '4' and var digit] when OrderValues.TryGetValue(mode, out var values):
                var order = new StandingOrder(mode, values[digit - '1']);
                // The new option is marked only on success, so a refused order leaves the former
                // mark in place.
                PlayerRequest.SetAuto(ClickedCell, mode, order.Value, OnSuccess(() => MarkOrder(order)));
                break;
        }
    }
}
