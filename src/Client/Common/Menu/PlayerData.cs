namespace project.game.page;

using Game.Defines;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>What every page shows of the player: the purse, the trophies, the commanders and the one in use.</summary>
public sealed class PlayerData : MenuPart
{
    /// <summary>The player's commanders. Every change of the profile replaces the list.</summary>
    [StateKey]
    public const string UNIT_LIST = "unitList";

    [StateKey]
    private const string CURRENT_UNIT_INFO = "currentUnitInfo",
        USER_TROPHY = "userTrophy",
        USER_TROPHY_RANK = "userTrophyRank",
        PURSE = "purse";

    /// <summary>The members of "purse": what the player has, and how far the present level has come.</summary>
    [StateKey]
    private const string GOLD = "gold",
        CRYSTAL = "crystal",
        LEVEL = "level",
        XP_FRACTION = "xpFraction";

    /// <summary>
    /// The player has paid a moment ago. Buttons with a price rest meanwhile: another one may stand under the pointer by now,
    /// or the same one with a higher price.
    /// </summary>
    [StateKey]
    private const string HAS_PAID = "hasPaid";

    private const float RestAfterPayment = 0.5f;

    public PlayerData(Menu menu)
        : base(menu) => Rank.OnTrophiesUpdated += PatchTrophyToState;

    protected internal override void OnProfileChange()
    {
        RefreshUser();
        RefreshCurrentCharacter();
        GameRequest.Characters(characters => State[UNIT_LIST] = characters);
        PatchTrophyToState();
    }

    /// <summary>One of the player's named numbers, such as "gold".</summary>
    public int UserValue(string name)
    {
        var id = GameCoreManager.single.GetRelationGroupId("user", name);
        return Common.GetUser()["extend"]["data"][$"{id}"].Int;
    }

    private void RefreshUser()
    {
        var before = State[PURSE];
        var purse = Json.Object()
            .With(GOLD, UserValue("gold"))
            .With(CRYSTAL, Math.Max(0, UserValue("crystal")))
            .With(LEVEL, UserValue("level"))
            .With(XP_FRACTION, LevelProgress());
        State[PURSE] = purse;
        if (purse[GOLD].Int < before[GOLD].Int || purse[CRYSTAL].Int < before[CRYSTAL].Int)
            RestPriceButtons();
    }

    private void RestPriceButtons()
    {
        Set(HAS_PAID, true);
        Page.Every(HAS_PAID, RestAfterPayment, WakePriceButtons);
    }

    private void WakePriceButtons()
    {
        Page.CancelRound(HAS_PAID);
        Unset(HAS_PAID);
    }

    /// <summary>Puts the commander in use on the stage.</summary>
    private void RefreshCurrentCharacter() =>
        GameRequest.CurrentCharacter(character =>
        {
            if (!character.Exists)
                return;
            State[CURRENT_UNIT_INFO] = character;
            var model = character["skin"].Int != 0 ? character["skinInfo"] : character["info"]["unitInfo"];
            if (model["key"] is { Exists: true, Text: { Length: > 0 } key })
                Page.Trigger(MainSpaceEvent.ShowCharacter, key);
        });

    /// <summary>Copies the player's trophies to wherever the menu shows them.</summary>
    private void PatchTrophyToState()
    {
        var trophies = Rank.GetTotalTrophy();
        State[USER_TROPHY] = trophies;
        State[USER_TROPHY_RANK] = Rank.GetTotalTrophyRank();
        if (Common.GetUser() is { IsObject: true } user)
        {
            user.With("trophy", trophies).With("trophyRank", Rank.GetTotalTrophyRank());
            var attribute = GameCoreManager.single.GetRelationGroupId("user", "trophyAll");
            if (attribute > 0 && user["extend"]["data"] is { IsObject: true } data)
                data[$"{attribute}"] = trophies;
        }
        foreach (var character in State[UNIT_LIST])
            character[UserCharacterInfo.Trophy] = Rank.GetCharacterTrophy(character[UserCharacterInfo.CId].Int);
        Page.RefreshUI();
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
