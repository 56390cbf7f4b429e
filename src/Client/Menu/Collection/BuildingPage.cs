namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>The buildings, and the panel in which a building's strengthening is bought and chosen.</summary>
public sealed class BuildingPage : CollectionPage
{
    /// <summary>The chosen family and its buildings, and the one that is shown.</summary>
    [StateKey]
    private const string BUILD_PAGE = "buildPage",
        SELECT_BUILD_TYPE = "selectBuildType",
        BUILD_LIST = "buildList",
        SELECT_BUILD = "selectBuild",
        BUILD_INFO = "buildInfo";

    /// <summary>The strengthening that the shown building has in use, and the troops that it costs in a match.</summary>
    [StateKey]
    private const string BUILD_POWER = "buildPower",
        BUILD_POWER_TROOPS = "buildPowerTroops";

    /// <summary>The panel: the building whose strengthenings it lists, and whether another one than that in use is chosen.</summary>
    [StateKey]
    private const string SELECT_BUILD_POWER = "selectBuildPower",
        SELECT_BUILD_POWER_KEY = "selectBuildPowerKey",
        BUILD_POWER_LIST = "buildPowerList",
        ALLOW_SELECT_POWER = "allowSelectPower";

    [EventKey]
    private const string SHOW_BUILD_PAGE = "showBuildPage",
        SHOW_BUILD_POWER = "showBuildPower";

    /// <summary>The id of the attribute "powerNeed" in the table of attributes.</summary>
    private const string PowerNeed = "12";

    private const string FirstFamily = "base";

    private static readonly Dictionary<string, string> FirstBuildings = new()
    {
        [FirstFamily] = "camp",
        ["train"] = "house",
        ["tower"] = "guard",
    };

    /// <summary>By building key, the strengthening in use.</summary>
    private Json _powersInUse = Json.Object();

    public BuildingPage(Menu menu)
        : base(menu, BUILD_PAGE, SHOW_BUILD_PAGE)
    {
        Page.OnClick(SHOW_BUILD_PAGE, Open);
        Page.OnEvent(SHOW_BUILD_PAGE, UIEvent.Select, (string key) => ChooseBuilding(key));
        Page.OnEvent(SHOW_BUILD_PAGE, UIEvent.Switch, (string family) => ChooseFamily(family));

        Page.OnClick(SHOW_BUILD_POWER, () => OpenPowers(State[SELECT_BUILD].Text));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Click, (string key) => OpenPowers(key));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Click, (int index) => HighlightPower(index));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Buy, BuyPower);
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Switch, () => UsePower(OnSuccess("已切换", ShowPowerInUse)));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Close, () => Set(SELECT_BUILD_POWER, false));
    }

    private string PowerBuilding => State[SELECT_BUILD_POWER_KEY].Text;
    private int HighlightedPowerId => State[BUILD_POWER_LIST][State[CHOOSE_INDEX].Int]["id"].Int;

    protected internal override void OnProfileChange() => GameRequest.BuildConfig(config => _powersInUse = config);

    protected internal override void OnShow() => ShowFamily(FirstFamily);

    protected internal override void OnHide() => Page.Trigger(MainSpaceEvent.HideBuild);

    private void ChooseFamily(string family)
    {
        if (family != State[SELECT_BUILD_TYPE].Text)
            ShowFamily(family);
    }

    private void ChooseBuilding(string key)
    {
        if (key != State[SELECT_BUILD].Text)
            ShowBuilding(key);
    }

    private void ShowFamily(string family)
    {
        // Level 0 is the ruin on which a player builds.
        var members = Define
            .GetRefererData(BuildKeyData.type)
            .Where(row => row[BuildInfo.ParentKey].Text == family && row[BuildInfo.ParentLevel].Int > 0);
        State[SELECT_BUILD_TYPE] = family;
        State[BUILD_LIST] = Json.List(members);
        ShowBuilding(FirstBuildings.GetValueOrDefault(family, State[SELECT_BUILD].Text));
    }

    private void ShowBuilding(string key)
    {
        State[SELECT_BUILD] = key;
        State[BUILD_INFO] = Define.GetRefererData(BuildKeyData.type, key);
        Page.Trigger(MainSpaceEvent.ShowBuild, $"{State[SELECT_BUILD_TYPE].Text}-{key}");
        ShowPowerInUse();
    }

    private void ShowPowerInUse()
    {
        State[BUILD_POWER] = _powersInUse[State[SELECT_BUILD].Text];
        Set(BUILD_POWER_TROOPS, State[BUILD_INFO]["levels"][1]["attr"][PowerNeed].Int);
    }

    private void OpenPowers(string buildKey)
    {
        Common.GetConfig();
        var powers = Define
            .GetRefererData(BuildKeyData.type, buildKey)[BuildInfo.PowerList]
            .Select(StrengthenRow)
            .ToList();
        var idInUse = _powersInUse[buildKey]["id"].Int;
        powers.ForEach(power => power[StrengthenInfo.Select] = power["id"].Int == idInUse);

        State[SELECT_BUILD_POWER_KEY] = buildKey;
        State[BUILD_POWER_LIST] = Json.List(powers);
        State[CHOOSE_INDEX] = powers.FindIndex(power => power[StrengthenInfo.Select].Flag);
        State[CHOSEN_ENTRY] = Json.Null;
        State[ALLOW_SELECT_POWER] = false;
        Set(SELECT_BUILD_POWER, true);
    }

    private void HighlightPower(int index)
    {
        ChooseEntry(BUILD_POWER_LIST, index);
        Set(ALLOW_SELECT_POWER, !State[CHOSEN_ENTRY][StrengthenInfo.Select].Flag);
    }

    /// <summary>Buying does not equip a strengthening in the profile, so the page equips it afterwards.</summary>
    private void BuyPower()
    {
        Set(SELECT_BUILD_POWER, false);
        GameRequest.BuyBuildConfig(
            PowerBuilding,
            HighlightedPowerId,
            OnSuccess("已购买", () => UsePower(_ => ShowPowerInUse()))
        );
    }

    private void UsePower(Action<bool> answer)
    {
        Set(SELECT_BUILD_POWER, false);
        GameRequest.SwitchBuildConfig(PowerBuilding, HighlightedPowerId, answer);
        PlayerRoom.ChangePlayer();
    }
}
