/*
 * Measures a building or unit in battle with and without a strengthening or skin, and checks a
 * commander's levels against fixed sums and the figures on his page. Read turns a ShowAttr into a
 * dictionary with the entries of Values, so a test adds the expected change to one entry and at
 * the same time proves that the others stayed. TakeNeighbour and TurnInto provide the building to
 * measure, RecruitLastHero and SendTroops the unit.
 */
namespace Hexmarch.Tests.Progress;

using global::Core.Defines;
using global::Game.Basics;
using global::Game.Elements;
using Kiv;
using project.game.request;
using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

/// <summary>Every strengthening, skin and commander's level does in a battle what its text says.</summary>
public class BattleEffectTests
{
    /// <summary>
    /// The keys are the words that the test data use for a figure. A word without an entry here
    /// makes the test throw when it adds the change.
    /// </summary>
    private static readonly Dictionary<string, Func<ShowAttr, int>> Values = new()
    {
        ["gold"] = attr => attr.CoinValue,
        ["defence"] = attr => attr.Defense,
        ["attack"] = attr => attr.Attack,
        ["growth"] = attr => attr.RecoveryValue,
        ["room"] = attr => attr.AllHealth,
        ["reach"] = attr => attr.View,
        ["time between shots"] = attr => attr.AttackSpeedChange,
    };

    private static GamePlayer Player => PlayerService.single.GetCurrentPlayer()!;

    [Theory]
    [InlineData("castleGold", "gold", 2)]
    [InlineData("castleWall", "defence", 30)]
    [InlineData("mansionMen", "growth", 1)]
    [InlineData("mansionRoom", "room", 40)]
    [InlineData("groundDrill", "growth", 1)]
    [InlineData("groundRoom", "room", 40)]
    [InlineData("arrowFast", "time between shots", -15)]
    [InlineData("arrowFar", "reach", 1)]
    [InlineData("bunkerWall", "defence", 40)]
    [InlineData("bunkerGun", "attack", 4)]
    [InlineData("cannonBall", "attack", 4)]
    [InlineData("cannonFast", "time between shots", -15)]
    public void AStrengtheningOfTheLoadoutChangesItsBuilding(string key, string value, int change)
    {
        using var game = InMenu();
        var row = StrengthenRow(key);
        var kind = row["category"].Text;
        // 15 % less time between two shots is 18 % more shots.
        var said = value == "time between shots" ? Math.Round(100 * 100d / (100 + change)) - 100 : Math.Abs(change);
        Assert.Contains($"{said}", Local(row["desc"].Text));
        // A strengthening that is already owned needs no purchase. Otherwise the way to it leads
        // through the loadout's entry for the kind's default strengthening, in whose place the new
        // one is chosen.
        if (!Profile.OwnsStrengthen(row["id"].Int))
        {
            var usual = Define.GetRefererData("strengthen", $"{Profile.GetDefaultBuildStrengthen(kind)}");
            game.ClickAll("main-loadout", usual["name"].Text, row["name"].Text, "COLLECTION_BUY", "BTN_DONE", "back");
        }
        game.StartCampaign();
        // The capital already is a castle. Another kind needs a captured neighbour, which is then
        // rebuilt.
        var building = kind == "castle" ? game.OwnCapital : TakeNeighbour(game);
        TurnInto(game, building, kind);
        // Owning the strengthening does not change the building yet; the click on "power" does. So
        // the figures are read after the rebuilding and before that click.
        var before = Read(building.Data.AbilityProp.Attr);

        game.Click(building);
        game.Click("power");
        game.Play(1);

        before[value] += change;
        Assert.Equal(before, Read(building.Data.AbilityProp.Attr));
    }

    [Theory]
    [InlineData("golden", "attack", 2)]
    [InlineData("emerald", "attack", 2)]
    [InlineData("granite", "defence", 2)]
    [InlineData("silver", "room", 2)]
    [InlineData("crimson", "room", 2)]
    public void ASkinChangesItsWearer(string key, string value, int change)
    {
        using var game = InMenu(prepare: () =>
        {
            // The diamonds pay for the skin, and the gold recruits a wearer who is not owned yet.
            GiveDiamonds(20);
            Profile.SetUserAttr("gold", 50_000);
        });
        var row = StrengthenRow(key);
        var kind = row["type"].Text;
        var wearer = NameOf(kind, row["category"].Text);
        Assert.Contains($"{change}", Local(row["desc"].Text));
        game.ClickAll($"main-{kind}", wearer);
        // A wearer who is already owned or in use lacks some of these buttons, so a step is taken
        // only where it is offered.
        foreach (var step in (string[])["COLLECTION_RECRUIT", "BTN_CONFIRM", "COMMANDER_USE"])
        {
            if (game.Shows(step))
                game.Click(step);
        }
        // This battle is fought before the skin is bought and the one below after it, with the
        // same wearer, so the skin alone makes the difference.
        var before = ReadInBattle();

        game.JumpTo("Main");
        game.ClickAll("back", $"main-{kind}", wearer, row["name"].Text);
        game.Look($"skin-offer-{key}");
        game.ClickAll("COLLECTION_BUY", "confirm-btn");

        before[value] += change;
        Assert.Equal(before, ReadInBattle());

        // Escape closes the wearer's pages so that the campaign can be started from the menu. A
        // hero is measured himself, while a commander's skin is measured on the troops he sends.
        Dictionary<string, int> ReadInBattle()
        {
            game.Press(Engine.Key.Escape);
            game.Press(Engine.Key.Escape);
            game.StartCampaign();
            return Read(kind == "hero" ? RecruitLastHero(game) : SendTroops(game));
        }
    }

    [Fact]
    public void EveryLevelOfEveryCommanderBringsATrickAndRepeatedOnesAddUp()
    {
        using var game = InMenu(prepare: () => Profile.SetUserAttr("gold", 20_000));
        // Range(2, 10) gives ten numbers, the levels 2 to 11. A commander who is shown must have
        // exactly one trick for each, in whatever order the table lists them.
        foreach (var commander in Define.GetRefererData("character").Where(row => row["show"].Flag))
            Assert.Equal(Enumerable.Range(2, 10), commander["tricks"].Select(trick => trick["level"].Int).Order());
        game.ClickAll("main-character", "Marshal Aylin");
        // The loop ends only when the button is gone, so the gold given above has to last to the
        // highest level.
        while (game.Shows("COLLECTION_UPGRADE"))
            game.ClickAll("COLLECTION_UPGRADE");
        game.Expect("8/8");
        game.Look("commander-top-level");
        var shownAttack = game.Page.state["unitTroops"]["attr"]["1"].Int;
        var recommended = Define.GetRefererData("mapChallenge").Select(map => map["recommend"].Int);
        // The highest level that can be bought has to be the highest that a campaign map
        // recommends.
        Assert.Equal(Profile.CurrentCharacterLevel(), recommended.Max());

        game.ClickAll("back-character", "back-character-list");
        game.StartCampaign();

        // The camp itself has 85. The other 8 come from the commander, whose repeated tricks have
        // to add up and not replace one another.
        Assert.Equal(85 + 8, Player.baseBuild!.AbilityProp.Attr.Defense);
        // The page counts Ferocity; the camp's bonus stands below.
        Assert.Equal(shownAttack + 2, SendTroops(game).Attack);
    }

    /// <summary>
    /// Single throws if a key of the test data is missing from the table or stands in it twice.
    /// </summary>
    private static Json StrengthenRow(string key) =>
        Define.GetRefererData("strengthen").Single(row => row["key"].Text == key);

    private static Dictionary<string, int> Read(ShowAttr attr) =>
        Values.ToDictionary(value => value.Key, value => value.Value(attr));

    /// <summary>
    /// Captures the first neighbour that is not the player's own. The building is looked up again
    /// by its cell afterwards, so the result is the element that now belongs to the player, whether
    /// or not it is the one the troops were sent to.
    /// </summary>
    private static BuildElement TakeNeighbour(GameDriver game)
    {
        var target = game.Neighbours(game.OwnCapital).First(build => !IsOwn(build));
        var cell = target.Offset;
        game.SetTroops(game.OwnCapital, 100);
        game.Drag([game.OwnCapital, target]);
        game.PlayUntil(() => game.OwnBuildings.Exists(build => build.Offset == cell), "the capture");
        return game.OwnBuildings.Find(build => build.Offset == cell)!;
    }

    /// <summary>Skips the upgrades on the way, and leaves the troops that a strengthening costs.</summary>
    private static void TurnInto(GameDriver game, BuildElement building, string kind)
    {
        var match = game.Match.GameModule;
        game.SetTroops(building, 130);
        match.FrameModule.WithoutFrames(() => match.GameLogicModule.TryChangeBuild(building.Data, kind));
        game.Play(1);
    }

    private static ShowAttr RecruitLastHero(GameDriver game)
    {
        // Takes the last hero of the profile, so the hero to be measured must be the latest entry
        // there.
        PlayerRequest.UnitRecruit(Profile.GetHeroInfo().Keys.Last(), _ => { });
        game.PlayUntil(() => Player.heroUnit.Count > 0, "the hero");
        game.Play(1);
        return Player.heroUnit[0].AbilityProp.Attr;
    }

    private static ShowAttr SendTroops(GameDriver game)
    {
        // The query runs anew whenever it is asked, by PlayUntil and again by First, so it finds
        // troops that set out after this line.
        var own = BigGameService.single.Units.Where(unit => unit.State.Relation == global::Core.Defines.Relation.Self);
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital).First(build => !IsOwn(build))]);
        game.PlayUntil(own.Any, "the march");
        return own.First().Data.AbilityProp.Attr;
    }
}
