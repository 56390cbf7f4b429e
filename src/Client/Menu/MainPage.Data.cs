namespace project.game.page;

using Game.Defines;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

// The player's data in the menu's state. It is read on entry and again after every change of the profile.
public sealed partial class MainPage
{
    /// <summary>The members of "purse": what the player has, and how far the present level has come.</summary>
    [StateKey]
    private const string GOLD = "gold",
        CRYSTAL = "crystal",
        LEVEL = "level",
        XP_FRACTION = "xpFraction";

    private const string TroopCostAttr = "13";
    private const string StrengthenCostAttr = "12";

    public void RefreshAllData()
    {
        LoadMatchChoice();
        Rank.LoadTrophy();
        RefreshCurrentCharacter();
        RefreshCurrent();
        Common.RefreshData(OnUserLoaded);
        GameRequest.RefreshData();
    }

    public void RefreshUser()
    {
        var won = Common.GetUser()["extend"]["challengeNo"].Int;
        var next = Define.GetRefererData(ChallengeMapData.type, $"{won + 1}");
        var current = next.Exists ? next : Define.GetRefererData(ChallengeMapData.type, $"{won}");
        state[CURRENT_CHALLENGE_INFO] = current.Exists ? WithMapFile(current.Copy()) : Json.Null;
        state[WORKSHOP_MY_TOTAL] = UserValue("customMapNum");
        state[WORKSHOP_MY_NUMBER] = state[MY_ONLINE_LIST].Count;
        state[PURSE] = Json.Object()
            .With(GOLD, UserValue("gold"))
            .With(CRYSTAL, UserValue("crystal"))
            .With(LEVEL, UserValue("level"))
            .With(XP_FRACTION, LevelProgress());
        Page.RefreshUI();
    }

    /// <summary>Reads the strengthenings in use and the player's commanders.</summary>
    public void RefreshCurrent()
    {
        GameRequest.BuildConfig(config => state[BUILD_POWER_DATA] = config);
        GameRequest.Characters(characters => state[UNIT_LIST] = characters);
        PatchTrophyToState();
    }

    /// <summary>Puts the commander in use on the stage.</summary>
    public void RefreshCurrentCharacter() =>
        GameRequest.CurrentCharacter(character =>
        {
            if (!character.Exists)
                return;
            state[CURRENT_UNIT_INFO] = character;
            var model = character["skin"].Int != 0 ? character["skinInfo"] : character["info"]["unitInfo"];
            if (model["key"] is { Exists: true, Text: { Length: > 0 } key })
                Page.Trigger(MainSpaceEvent.ShowCharacter, key);
        });

    /// <summary>By building key, the troops that the building and its strengthening cost.</summary>
    public void InitBuildNumber()
    {
        var buildCosts = state[BUILD_NUMBER] = Json.Object();
        var strengthenCosts = state[BUILD_POWER_NUMBER] = Json.Object();
        foreach (var building in Define.GetRefererData("buildKey"))
        {
            var key = building["key"].Text;
            buildCosts[key] = building["levels"][0]["attr"][TroopCostAttr].Int;
            strengthenCosts[key] = building["levels"][1]["attr"][StrengthenCostAttr].Int;
        }
    }

    private void OnUserLoaded()
    {
        RefreshUser();
        PatchTrophyToState();
        RefreshTask();
        RefreshGuideBadge();
        Activity.InitData();
    }

    private void OnUserChange()
    {
        // The next login replaces the profile with the backend's copy, and the player may quit right after a purchase.
        Common.SyncUserDataNow();
        RefreshUser();
        RefreshTask();
        RefreshGuideBadge();
        RefreshCurrentCharacter();
        RefreshCurrent();
    }

    /// <summary>One of the player's named numbers, such as "gold".</summary>
    private int UserValue(string name)
    {
        var id = GameCoreManager.single.GetRelationGroupId("user", name);
        return Common.GetUser()["extend"]["data"][$"{id}"].Int;
    }

    /// <summary>From 0 to 1. The table holds the experience at which each level is complete.</summary>
    private float LevelProgress()
    {
        var table = Common.GetUser()["xpInfo"]["value"];
        var level = UserValue("level");
        var start = table[level - 2].Int;
        var needed = table[level - 1].Int - start;
        return needed > 0 ? (float)(UserValue("xp") - start) / needed : 1;
    }
}
