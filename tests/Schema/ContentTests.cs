namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv;
using project.game.define;

/// <summary>The game's own tables, as the menus get them.</summary>
public class ContentTests : RecordTest
{
    private const int Knight = 1;
    private const int SilverKnight = 61;
    private const int GoldenMarshal = 51;

    public ContentTests() => LoadContent();

    [Fact]
    public void EveryRowOfTheStartUpTablesIsLoaded()
    {
        Assert.All(
            [.. MenuTables.Names, "buildKey", "unitKey"],
            table =>
            {
                var rows = Define.LoadData(table.Replace("Key", ""));
                Assert.NotEmpty(rows);
                Assert.Equal(rows.Length, Define.GetRefererData(table).Count);
            }
        );
    }

    [Fact]
    public void TablesThatPagesLoadLaterAreReadWhole()
    {
        (string Table, FieldList Fields)[] tables =
        [
            ("achievement", AchievementInfo.fields),
            ("taskNew", TaskInfo.fields),
            ("taskDaily", TaskInfo.fields),
            (DescriptionData.type, DescriptionData.fields),
        ];

        Assert.All(
            tables,
            entry =>
            {
                var rows = Define.LoadData(entry.Table, entry.Fields);
                Assert.NotEmpty(rows);
                Assert.Equal(Define.LoadData(entry.Table).Length, rows.Count);
            }
        );
    }

    [Fact]
    public void RowsFindTheRowsThatTheyPointTo()
    {
        Assert.All(
            Define.GetRefererData(HeroData.type),
            hero =>
            {
                Json[] tricks =
                [
                    .. hero["active"],
                    .. hero["passive"],
                    .. hero["attr1"],
                    .. hero["attr2"],
                    hero["strengthen"],
                ];
                Assert.All(tricks, trick => Assert.True(trick.IsObject));
                Assert.True(hero["unitInfo"]["levels"][11]["attr"].IsObject, "a hero at the top level has attributes");
            }
        );
        Assert.All(
            Define.GetRefererData(CharacterData.type).Where(character => character["show"].Flag),
            character =>
            {
                Assert.True(character["directInfo"].IsObject);
                Assert.True(character["unitInfo"].IsObject);
                Assert.All(character["tricks"], trick => Assert.True(trick["info"].IsObject));
            }
        );
    }

    [Theory]
    [InlineData(1, true, 0, "{'levelText': 1, 'max': false, 'allowUpdate': true}")]
    [InlineData(2, true, -1, "{'levelText': 2, 'max': false, 'allowUpdate': false}")]
    [InlineData(10, true, 0, "{'levelText': 10, 'max': false, 'allowUpdate': true}")]
    [InlineData(11, true, 0, "{'levelText': 'Max', 'max': true, 'allowUpdate': false}")]
    [InlineData(1, false, 0, "{'levelText': 1, 'max': false, 'allowUpdate': false}")]
    public void AHeroShowsItsLevelAndTheCostOfTheNext(int level, bool bought, int spareGold, string shown)
    {
        var cost = Prices.HeroLevel(level + 1) - Prices.HeroLevel(level);
        GiveGold(cost + spareGold);

        var hero = Hero(level, bought: bought);

        AssertHas(shown, hero);
        Assert.Equal(cost, hero["updateConsumeValue"]["number"].Int);
    }

    [Fact]
    public void AnUpgradeShowsAfterARefresh()
    {
        var first = Prices.HeroLevel(2);
        GiveGold(first);
        var hero = Hero(level: 1).With("selectKey", "passive");
        Assert.Equal($"gold,{first},{first}", hero["updateConsumeValue"]["content"].Text);

        GiveGold(50);
        hero = Define.Refresh(UserHeroInfo.fields, UserHeroInfo.SetData(hero, "level", 2));

        AssertHas("{'level': 2, 'levelIndex': 1, 'allowUpdate': false, 'selectKey': 'passive'}", hero);
        Assert.Equal($"gold,{Prices.HeroLevel(3) - first},50", hero["updateConsumeValue"]["content"].Text);
        Assert.NotEmpty(hero["attr"]);
        Assert.Same(hero["info"]["unitInfo"]["levels"][2]["attr"], hero["attr"]);
    }

    [Fact]
    public void AHeroWearsItsSkin()
    {
        var plain = Hero(level: 1);
        var silver = Hero(level: 1, skin: SilverKnight);

        AssertJson($"[{SilverKnight}]", plain["info"]["skinList"]);
        AssertHas("{'skinKey': 'knight', 'skinAttr': {}}", plain);
        AssertHas($"{{'skinKey': 'silver', 'skinAttr': {{'{AttributeId("allHealth")}': 2}}}}", silver);
    }

    [Fact]
    public void ACharacterShowsCostSkinAndTheAttributesOfTheChosenSize()
    {
        var cost = Prices.CommanderLevel(4) - Prices.CommanderLevel(3);
        GiveGold(cost);
        var levelId = GameCoreManager.single.GetRelationGroupId("character", "level");

        var marshal = Parse(
            UserCharacterInfo.fields,
            $"['1', '1', {{'{levelId}': 3}}, {GoldenMarshal}, true, true, true]"
        );
        var middle = Define.Refresh(UserCharacterInfo.fields, marshal.Copy().With("type", "middle"));

        AssertHas(
            "{'levelText': 3, 'allowUpdate': true, 'attr': null, 'skinKey': 'golden', 'key': 'marshal-golden'}",
            marshal
        );
        Assert.Equal(cost, marshal["updateConsumeValue"]["number"].Int);
        AssertJson($"{{'{AttributeId("attack")}': 2}}", marshal["skinAttr"]);
        AssertJson($"{{'{AttributeId("attack")}': 4}}", middle["attr"]);
    }

    [Fact]
    public void ABuildingListsItsPowersAndWhatTheyCost()
    {
        var castle = Define.GetRefererData(BuildKeyData.type, "castle");
        var powers = Define.List(castle["powerList"], (string id) => Define.GetRefererData(StrengthenData.type, id));

        Assert.Equal("castlePower", castle["powerKey"].Text);
        Assert.Same(castle["levels"][0], castle["info"]);
        Assert.NotEmpty(castle["info"]["attr"]);
        Assert.Equal(["castleGold", "castleWall"], powers.Select(power => power["key"].Text));
        var price = Prices.Strengthening("castleWall");
        AssertHas($"{{'number': {price}, 'ok': false, 'content': 'gold,{price},0'}}", powers[1]["buy"][0]);
    }

    [Fact]
    public void TheHeroPageMarksUnlockedAndChosenTricks()
    {
        var hero = UserHeroInfo.Refresh(Hero(level: 1, active: 22, unlocked: "[2, 22]"));
        var index = UserHeroInfo.GetItemIndex(hero, "active");

        UserHeroInfo.RefreshItem(hero.With("selectKey", "active").With("selectIndex", index));

        Assert.Equal(1, index);
        Assert.Equal([false, true], hero["info"]["active"].Select(trick => trick["purchase"].Flag));
        Assert.Equal([false, true], hero["info"]["active"].Select(trick => trick["select"].Flag));
        AssertHas("{'key': 'heroHaste', 'purchase': true}", hero["selectItem"]);
        Assert.False(hero["free"].Flag);

        UserHeroInfo.RefreshItem(
            hero.With("selectKey", "passive").With("selectIndex", UserHeroInfo.GetItemIndex(hero, "passive"))
        );

        Assert.Equal("heroSkin", hero["selectItem"]["key"].Text);
        Assert.True(hero["free"].Flag, "the first trick of a slot is free");
    }

    [Theory]
    [InlineData("active", 1)]
    [InlineData("attr1", 4)]
    [InlineData("passive", 7)]
    [InlineData("attr2", 10)]
    [InlineData("strengthen", 11)]
    public void ASlotOpensAtItsLevel(string slot, int level)
    {
        Assert.True(Allows(Hero(level)));
        Assert.False(Allows(Hero(level, bought: false)));
        Assert.Equal(level == 1, Allows(Hero(Math.Max(1, level - 1))));

        bool Allows(Json hero)
        {
            UserHeroInfo.RefreshItem(hero.With("selectKey", slot).With("selectIndex", 0));
            return hero["allow"].Flag;
        }
    }

    [Fact]
    public void MapRowsCarryTheirModeAndRankKeys()
    {
        AssertHas(
            "{'mode': 5, 'aiMode': 'easy', 'rankKey': 'challenge-7'}",
            Define.GetRefererData(ChallengeMapData.type, "7")
        );
        AssertHas(
            "{'mode': 6, 'rankKey': 'endless-1', 'historyRankKey': 'endless-1', 'rankDiffKey': 'endless-1-difficulty', 'openRatio': 10}",
            Define.GetRefererData(EndlessMapData.type, "1")
        );
        Assert.StartsWith("single-1-", Define.GetRefererData(SingleMapData.type, "1")["steps"][0]["key"].Text);
    }

    private static Json Hero(int level, int skin = 0, bool bought = true, int active = 0, string unlocked = "[]")
    {
        var levelId = GameCoreManager.single.GetRelationGroupId("hero", "level");
        var buy = bought ? "true" : "false";
        return Parse(
            UserHeroInfo.fields,
            $"[{Knight}, {{'{levelId}': {level}}}, {active}, 0, 0, 0, 0, {unlocked}, {skin}, {buy}]"
        );
    }

    private static int AttributeId(string key) => GameCoreManager.single.DefineModule!.GetAttrByKey(key)!.refInfo.id;
}
