namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

// The page of the buildings, and the panel in which a building's strengthening is bought and chosen.
public sealed partial class MainPage
{
    /// <summary>The buildings of the shown family; the building whose strengthenings the panel lists.</summary>
    [StateKey]
    private const string BUILD_LIST = "buildList",
        SELECT_BUILD_POWER_KEY = "selectBuildPowerKey";

    /// <summary>The strengthening that the shown building has in use, and the troops that it costs in a match.</summary>
    [StateKey]
    private const string BUILD_POWER = "buildPower",
        BUILD_POWER_TROOPS = "buildPowerTroops";

    private const string FirstFamily = "base";

    private static readonly Dictionary<string, string> FirstBuildings = new()
    {
        [FirstFamily] = "camp",
        ["train"] = "house",
        ["tower"] = "guard",
    };

    private string PowerBuilding => state[SELECT_BUILD_POWER_KEY].Text;
    private int HighlightedPowerId => state[BUILD_POWER_LIST][state[CHOOSE_INDEX].Int]["id"].Int;

    private void InitBuildingEvents()
    {
        Page.OnClick(SHOW_BUILD_PAGE, OpenBuildings);
        Page.OnEvent(SHOW_BUILD_PAGE, UIEvent.Select, (string key) => ShowBuilding(key));
        Page.OnEvent(SHOW_BUILD_PAGE, UIEvent.Switch, (string family) => ChooseFamily(family));
        Page.OnEvent(SHOW_BUILD_PAGE, UIEvent.Close, CloseBuildings);

        Page.OnClick(SHOW_BUILD_POWER, () => OpenPowers(state[BUILD_INFO]["key"].Text));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Click, (string key) => OpenPowers(key));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Click, (int index) => HighlightPower(index));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Buy, BuyPower);
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Switch, () => UsePower(OnSuccess("已切换", ShowPowerInUse)));
        Page.OnEvent(SHOW_BUILD_POWER, UIEvent.Close, () => Set(SELECT_BUILD_POWER, false));
    }

    private void OpenBuildings()
    {
        state[BUILD_PAGE] = true;
        state[MAIN_PAGE] = false;
        View?.SetAnnouncementToPageMode();
        ShowFamily(FirstFamily);
    }

    private void CloseBuildings()
    {
        state[BUILD_PAGE] = false;
        View?.SetAnnouncementToDefaultMode();
        Page.Trigger(MainSpaceEvent.HideBuild);
        Set(MAIN_PAGE, true);
    }

    private void ChooseFamily(string family)
    {
        if (family != state[SELECT_BUILD_TYPE].Text)
            ShowFamily(family);
    }

    private void ShowFamily(string family)
    {
        // Level 0 is the ruin on which a player builds.
        var members = Define
            .GetRefererData(BuildKeyData.type)
            .Where(row => row[BuildInfo.ParentKey].Text == family && row[BuildInfo.ParentLevel].Int > 0);
        state[SELECT_BUILD_TYPE] = family;
        state[BUILD_LIST] = Json.List(members);
        ShowBuilding(FirstBuildings.GetValueOrDefault(family, state[SELECT_BUILD].Text));
    }

    private void ShowBuilding(string key)
    {
        state[SELECT_BUILD] = key;
        state[BUILD_INFO] = Define.GetRefererData(BuildKeyData.type, key);
        Page.Trigger(MainSpaceEvent.ShowBuild, $"{state[SELECT_BUILD_TYPE].Text}-{key}");
        ShowPowerInUse();
    }

    private void ShowPowerInUse()
    {
        var key = state[SELECT_BUILD].Text;
        state[BUILD_POWER] = state[BUILD_POWER_DATA][key];
        Set(BUILD_POWER_TROOPS, state[BUILD_POWER_NUMBER][key].Int);
    }

    private void OpenPowers(string buildKey)
    {
        Common.GetConfig();
        var powers = Define
            .GetRefererData(BuildKeyData.type, buildKey)[BuildInfo.PowerList]
            .Select(StrengthenRow)
            .ToList();
        var idInUse = state[BUILD_POWER_DATA][buildKey]["id"].Int;
        powers.ForEach(power => power[StrengthenInfo.Select] = power["id"].Int == idInUse);

        state[SELECT_BUILD_POWER_KEY] = buildKey;
        state[BUILD_POWER_LIST] = Json.List(powers);
        state[CHOOSE_INDEX] = powers.FindIndex(power => power[StrengthenInfo.Select].Flag);
        state[CHOSEN_ENTRY] = Json.Null;
        state[ALLOW_SELECT_POWER] = false;
        Set(SELECT_BUILD_POWER, true);
    }

    private void HighlightPower(int index)
    {
        ChooseEntry(BUILD_POWER_LIST, index);
        Set(ALLOW_SELECT_POWER, !state[CHOSEN_ENTRY][StrengthenInfo.Select].Flag);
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
