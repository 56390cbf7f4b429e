/*
 * Clicks through the pages of commanders, heroes, buildings and the loadout, and compares what
 * they promise with the gold and diamonds spent, the stored profile and the figures in battle.
 * Tests begin in the menu with InMenu, whose prepare step sets money, skins or levels before a
 * page is opened. Those that run in two languages find names through NameOf; plain English names
 * appear only in tests that take no language.
 */
namespace Hexmarch.Tests.Progress;

using global::Game.Basics;
using Kiv;
using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

/// <summary>Commanders, heroes and buildings: what is bought on their pages is what fights in the next battle.</summary>
public class CollectionTests
{
    /// <summary>
    /// Asked for anew at each use, so it is the player of the battle that is running then.
    /// </summary>
    private static GamePlayer Player => PlayerService.single.GetCurrentPlayer()!;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARecruitedCommanderLeadsTheNextBattleWithHisLevelAndSkin(string language)
    {
        using var game = InMenu(language, () => GiveDiamonds(20));
        // The starting gold is not set by this test, so the balance expected later is worked out
        // from this reading.
        var gold = Gold;
        game.Click("main-character");
        game.Look("commanders");
        // A skin cannot be had before its commander. The click has to bring up the request to
        // recruit him, and cancelling has to leave him for sale.
        game.ClickAll(NameOf("character", "architect"), NameOf("strengthen", "granite"));
        game.Expect("COMMANDER_RECRUIT_FIRST");
        game.Click("BTN_CANCEL");
        game.Look("commander-for-sale");

        game.ClickAll(
            "COLLECTION_RECRUIT",
            "BTN_CONFIRM",
            "COLLECTION_UPGRADE",
            "COLLECTION_UPGRADE",
            "COMMANDER_CASTLE"
        );
        game.Expect("+30%");
        game.Click(NameOf("strengthen", "granite"));
        game.Look("commander-skin-offer");
        game.Click("COLLECTION_BUY");
        game.Look("skin-price");
        game.ClickAll("confirm-btn", "COMMANDER_USE");
        game.Expect("COMMANDER_LEADS");
        // CommanderLevel(3) covers both upgrades, to level 2 and to level 3. The skin is missing
        // from the sum because it was paid for with diamonds.
        game.Expect($"{gold - Prices.Commander("architect") - Prices.CommanderLevel(3)}");
        game.Look("commander");
        game.Click("COMMANDER_ALL");
        game.Look("commander-choice");
        // Opening the marshal's page without COMMANDER_USE must not put him in charge, so the menu
        // still has to name the architect.
        game.ClickAll(NameOf("character", "marshal"), "back-character", "back-character-list");
        game.Expect(NameOf("character", "architect"));

        game.StartCampaign();
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital).First(build => !IsOwn(build))]);
        game.PlayUntil(() => OwnTroops().Any(), "the march");

        // A camp has 85, the architect gives 10, level 2 gives 1 and level 3 gives 6. Masons have 12, and 2 from the skin.
        Assert.Equal(85 + 10 + 1 + 6, Player.baseBuild!.AbilityProp.Attr.Defense);
        Assert.Equal(12 + 2, OwnTroops().First().Data.AbilityProp.Attr.Defense);

        static IEnumerable<global::Game.Elements.UnitElement> OwnTroops() =>
            BigGameService.single.Units.Where(unit => unit.State.Relation == global::Core.Defines.Relation.Self);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ADoubleClickOnASkinOnlyOpensItsOffer(string language)
    {
        using var game = InMenu(language, () => GiveDiamonds(50));
        game.ClickAll("main-character", NameOf("character", "marshal"));
        var name = game.Find(Define.GetRefererData("strengthen", "51")["name"].Text);
        // The card is the nearest control around the name. Its bounds are kept from before the
        // first click, so both clicks hit the same spot even though the page changes in between.
        var card = name.SelfAndAncestors.First(item => item.IsControl).Bounds;

        for (var click = 0; click < 2; click++)
        {
            game.Click(ScreenContent.Middle(card));
            game.Settle();
        }

        // The 50 diamonds would have paid for the skin, so the unchanged sum shows that the second
        // click bought nothing.
        Assert.Equal(50, Profile.GetUserAttr("crystal"));
        var buy = game.Find("COLLECTION_BUY").SelfAndAncestors.First(item => item.IsControl).Bounds;
        // Heights count downwards, so the button has to end above the card's upper edge. Otherwise
        // a second click on a card in that row could land on it.
        Assert.True(buy.Bottom <= card.Top, $"The button {buy} reaches down to the row of the card {card}.");
    }

    [Theory]
    [InlineData("main-character", "character", "architect")]
    [InlineData("main-hero", "hero", "mage")]
    public void QuickClicksOnAPriceBuyOneThing(string page, string table, string key)
    {
        using var game = InMenu(prepare: () => Profile.SetUserAttr("gold", 50_000));
        game.ClickAll(page, NameOf(table, key));
        var price = key == "mage" ? Prices.Hero(key) : Prices.Commander(key);
        // The place is kept because the button is gone after the purchase. The later clicks hit
        // whatever stands there then, and that must cost nothing.
        var button = game.PlaceOf("COLLECTION_RECRUIT");
        game.Click(button);
        game.Expect(Local("COLLECTION_RECRUIT_ASK", NameOf(table, key), price));
        game.Look($"recruit-{key}");
        game.Click("BTN_CONFIRM");
        game.Click(button);
        game.Click(button);
        Assert.Equal(50_000 - price, Gold);

        game.Run(0.5f);
        // Two quick clicks may buy one level only, so the sum below contains the price of level 2
        // and nothing for level 3.
        game.Click(game.PlaceOf("COLLECTION_UPGRADE"));
        game.Click(game.PlaceOf("COLLECTION_UPGRADE"));
        Assert.Equal(50_000 - price - (key == "mage" ? Prices.HeroLevel(2) : Prices.CommanderLevel(2)), Gold);
    }

    [Fact]
    public void SteppingThroughSkinsOnlyLooksAndAClickPutsAnOwnedOneOn()
    {
        using var game = InMenu(prepare: () =>
        {
            GiveDiamonds(50);
            Profile.BuyCharacterSkin("marshal", 51);
        });
        game.ClickAll("main-character", "Marshal Aylin");

        game.Click("SKIN_NEXT");
        // The skin bought beforehand is the one shown at first, at index 1. The steps go round in
        // a ring, which is why the previous one from 0 is 1 again.
        Assert.Equal(0, game.Page.state["chooseIndex"].Int);
        game.Click("SKIN_PREVIOUS");
        Assert.Equal(1, game.Page.state["chooseIndex"].Int);
        game.Click("SKIN_PREVIOUS");
        // The last step led away from the worn skin, yet the profile still names 51: stepping does
        // not change what is worn.
        Assert.Equal(51, Profile.CurrentCharacterSkin());

        game.Click("SKIN_USUAL");
        Assert.Equal(0, Profile.CurrentCharacterSkin());
        game.Click("Golden Marshal");
        Assert.Equal(51, Profile.CurrentCharacterSkin());
        // The 20 diamonds were paid once, in the preparation. Taking the skin off and putting it
        // on again is free.
        Assert.Equal(50 - 20, Profile.GetUserAttr("crystal"));
    }

    /// <summary>
    /// The steps of a row are separated by a comma and a space, and the last one is the purchase
    /// that fails. Rows without a second value expect the default reason, the missing gold.
    /// </summary>
    [Theory]
    [InlineData("main-character, Druid Vera, Recruit")]
    [InlineData("main-character, Marshal Aylin, Upgrade")]
    [InlineData("main-character, Marshal Aylin, Golden Marshal, Buy, Get diamonds", "You need more diamonds for this")]
    [InlineData("main-hero, Sir Roland, Silver Knight, Buy, Get diamonds", "You need more diamonds for this")]
    [InlineData("main-hero, Bruno the Giant, Recruit")]
    [InlineData("main-hero, Sir Roland, Upgrade")]
    [InlineData("main-hero, Sir Roland, Unlock for free, Pursuit, Unlock")]
    [InlineData("main-build, Choose an improvement, Inner Wall, Buy")]
    [InlineData("main-loadout, Treasury, Inner Wall, Buy")]
    public void WhatCannotBePaidSaysWhyAndChangesNothing(string clicks, string reason = "Not enough gold")
    {
        using var game = InMenu(prepare: () => Profile.SetUserAttr("gold", 100));
        var steps = clicks.Split(", ");
        game.ClickAll(steps[..^1]);
        // Steps on the way may raise toasts of their own, and the check below allows just one, so
        // these have to fade first.
        game.RunUntil(() => game.Toasts.Count == 0, "the end of the toasts", seconds: 10);
        // Taken only now, because the way there may change the profile, as the free trick does.
        // Comparing the whole profile as text also catches changes outside the gold.
        var before = Profile.BuildPlayerData().ToString();

        game.Click(steps[^1]);

        Assert.Equal([reason], game.Toasts);
        Assert.Equal(100, Gold);
        Assert.Equal(before, Profile.BuildPlayerData().ToString());
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AHeroComesIntoBattleWithHisLevelAndTheTricksOfHisOpenSlots(string language)
    {
        using var game = InMenu(language, () => Profile.SetUserAttr("gold", 50_000));
        game.Click("main-hero");
        game.Look("heroes");
        game.Click(NameOf("hero", "mage"));
        game.Expect("HERO_RECRUIT_FIRST");
        game.Look("hero-for-sale");

        game.ClickAll(
            "COLLECTION_RECRUIT",
            "BTN_CONFIRM",
            "HERO_UNLOCK_FREE",
            NameOf("trick", "heroHaste"),
            "HERO_UNLOCK"
        );
        // This slot opens at level 4 and the hero is still at level 1. The three upgrades below
        // take him there.
        game.ClickAll(NameOf("trick", "heroStrike"), "HERO_SLOT_attr1");
        game.Expect(Local("HERO_SLOT_LOCKED", 4));
        game.ClickAll("COLLECTION_UPGRADE", "COLLECTION_UPGRADE");
        // Read at level 3, where the page announces the health of level 4. It is compared with the
        // real figure after the next upgrade.
        var promised = game.Page.state["heroInfo"]["nextAttr"]["4"].Int;
        game.ClickAll("COLLECTION_UPGRADE", "HERO_UNLOCK_FREE");
        Assert.Equal(promised, game.Page.state["heroInfo"]["attr"]["4"].Int);
        // HeroLevel(4) covers the three upgrades together. Only one trick is in the sum, since the
        // others were free or merely looked at.
        var spent = Prices.Hero("mage") + Prices.Trick(id: 21) + Prices.HeroLevel(4);
        game.Expect($"{50_000 - spent}");
        game.Click(NameOf("trick", "heroHealth"));
        game.Look("hero");
        // Read before the page is left, as the battle's figures are compared with what it showed
        // last.
        var shown = game.Page.state["heroInfo"]["attr"];
        game.ClickAll("back", "back");

        game.StartCampaign();
        game.ClickAll("HUD_HEROES", "HUD_RECRUIT_HERO", "HUD_RECRUIT");
        game.PlayUntil(() => Player.heroUnit.Count > 0, "the hero");

        // The page counts Heavy Blow and Might; the marshal adds 2 % attack in battle. Stamina was only looked at.
        var hero = Player.heroUnit[0].AbilityProp;
        Assert.Equal(4, hero.Level);
        Assert.Equal(shown["1"].Int + 2, hero.Attr.Attack);
        Assert.Equal((2, 2), (shown["38"].Int, hero.AttrAbility["kills"]));
        Assert.Equal(shown["4"].Int, hero.Attr.AllHealth);
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void AFreeTrickIsMarkedUntilItIsTaken(string language)
    {
        using var game = InMenu(language);
        game.LookAtMenu("home-free-trick");
        Assert.Equal(1, game.Page.state["freeTricks"].Int);
        game.Click("main-hero");
        game.Expect("HERO_FREE");
        game.Look("heroes-free-trick");
        game.Click(NameOf("hero", "knight"));
        game.Look("hero-free-trick");

        game.ClickAll("HERO_UNLOCK_FREE", "back");
        // Taking the trick uses up the only free one, so the mark has to leave the list and the
        // count has to fall from 1 to 0.
        game.ExpectGone("HERO_FREE");
        Assert.Equal(0, game.Page.state["freeTricks"].Int);
    }

    [Fact]
    public void AtTheHighestLevelNothingIsLeftToBuyAndTheLastSlotOpens()
    {
        using var game = InMenu(prepare: () =>
        {
            // Level 10 is one below the highest, so the one upgrade clicked on each page is the
            // last there is.
            Profile.SetHeroAttr(1, "level", 10);
            Profile.SetCharacterAttr(0, "level", 10);
        });

        game.ClickAll("main-character", "Marshal Aylin", "Upgrade");
        game.Expect("已满级");
        game.ClickAll("back-character", "back-character-list", "main-hero", "Sir Roland", "HERO_SLOT_strengthen");
        game.ClickAll("Upgrade", "Unlock");

        game.Expect("已满级");
        game.Expect("HERO_TRICK_WORN");
        // The second field is the level, now 11 after the upgrade from 10. Of the fields behind it
        // one is filled, as a single trick was unlocked.
        Assert.Equal(["1|11|0|0|0|0|29|0"], Profile.CurrentHeroList().Select(hero => hero.Text));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ABoughtStrengtheningIsInUseAndTheFreeOneCanBeChosenAgain(string language)
    {
        using var game = InMenu(language);
        var gold = Gold;
        game.Click("main-build");
        game.Expect("BUILDINGS_POWER_NONE");
        game.Look("buildings");
        game.ClickAll("BUILDINGS_TOWERS", NameOf("build", "bunker"));
        game.Look("buildings-towers");

        game.ClickAll("BUILDINGS_POWER_CHANGE", NameOf("strengthen", "bunkerGun"));
        game.Look("building-strengthening");
        game.Click("COLLECTION_BUY");
        game.ExpectGone(NameOf("strengthen", "bunkerWall"));
        game.Expect(NameOf("strengthen", "bunkerGun"));
        // Buying also puts the strengthening in use: 10 is the number of bunkerGun, and 9 that of
        // bunkerWall, which was in use before.
        Assert.Equal(10, Profile.GetBuildConfig()["bunker"]);

        game.ClickAll("BUILDINGS_POWER_CHANGE", NameOf("strengthen", "bunkerWall"), "COLLECTION_USE");
        game.ExpectGone(NameOf("strengthen", "bunkerGun"));
        Assert.Equal(9, Profile.GetBuildConfig()["bunker"]);
        // Only the purchase is missing from the gold, so going back to the free strengthening cost
        // nothing.
        Assert.Equal(gold - Prices.Strengthening("bunkerGun"), Gold);
    }

    [Theory]
    [InlineData(1000, 1000)]
    [InlineData(2560, 1080)]
    public void EveryPageFitsASquareAndAVeryWideWindow(int width, int height)
    {
        using var game = InMenu();
        game.Resize(width, height);
        // The pages to visit, each as the clicks that lead there from the menu. The loop has to
        // return to the menu after each way, because the next one starts there.
        string[][] ways =
        [
            ["main-character", "Winter Witch Ilsa"],
            ["main-hero", "Sir Roland"],
            ["main-build"],
            ["main-achievement"],
            ["main-loadout"],
        ];

        foreach (var way in ways)
        {
            game.ClickAll(way);
            game.Run(1);
            game.Screenshot($"menu-{way[0]}-{width}");
            // A way of two clicks opened two pages and needs "back" twice. The commander's pages
            // have back buttons with names of their own.
            game.ClickAll(
                way[0] == "main-character" ? ["back-character", "back-character-list"] : [.. way.Select(_ => "back")]
            );
        }
    }

    [Fact]
    public void TheHandlersOfThesePagesHaveTheirControls()
    {
        using var game = InMenu();
        string[] keys =
        [
            "showUnit",
            "showSkin",
            "showHero",
            "showBuild",
            "showTask",
            "showAchievement",
            "showPreSelect",
        ];

        // Only handlers whose names begin with one of the keys are judged. Others without a
        // control do not fail this test.
        var unreached = HandlerCheck.Unreached(game.Page).Where(handler => keys.Any(handler.StartsWith));

        Assert.Empty(unreached);
    }
}
