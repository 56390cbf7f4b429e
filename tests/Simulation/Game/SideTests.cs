/*
 * Checks how a side gains and loses experience, cards, gold, buildings and its place in the match.
 * The first two tests use GamePlayer and GameHeroInfo alone, while the others let match.Logic make
 * the players and change them by id. Steps within a test add up, so an expected number often
 * depends on several calls before it.
 */
namespace Hexmarch.Tests;

using global::Core.Defines;
using global::Game.Basics;

public class SideTests
{
    [Fact]
    public void ExperienceMayPassSeveralLevelsAndEveryLevelAllowsACard()
    {
        // The numbers are the total experience needed for levels 1 and 2.
        var player = new GamePlayer([100, 250]);
        Assert.False(player.AddCard(7));
        player.AddExp(120);
        // 120 is 20 past the first threshold, and the next one is 150 further on, hence the ratio
        // 20 / 150.
        Assert.Equal((1, 20f / 150), (player.level, player.expRatio));
        Assert.Equal([true, false], [player.AddCard(7), player.AddCard(8)]);
        player.AddExp(200);
        // 120 + 200 = 320 passes the last threshold. The surplus over 250 is kept, but from here
        // on AddExp adds nothing.
        Assert.Equal((2, true, 1f, 320), (player.level, player.max, player.expRatio, player.exp));
        player.AddExp(5);
        Assert.Equal(320, player.exp);

        // Nine levels leave room for the seven cards below besides the one taken before.
        player.level = 9;
        foreach (var card in new[] { 3, 7, 7, 7, 7, 7, 7 })
            player.AddCard(card);
        Assert.Equal(
            [
                [7, 7],
                [3, 1],
            ],
            player.GetCardList()
        );
        // Card 7 was taken once before the loop and six times in it. The card list counts all
        // seven, while cardMap holds one less.
        Assert.Equal(6, player.account.cardMap[7]);

        player.AddScore(int.MaxValue);
        player.AddGold(-3, default);
        // The score stops at a ceiling, while gold may fall below zero.
        Assert.Equal((99999999, -3), (player.score, player.gold));
        Assert.Equal("0,0", ((object?[])player.ToObject()[4]!)[5]);
    }

    [Fact]
    public void HeroesComeFromTheProfileOrAText()
    {
        var hero = new GameHeroInfo("5|3|11|0|12|0|0|2");
        // The first, second and last parts are shown first. The five between them form the list at
        // the end, in which zeros are dropped.
        Assert.Equal("GameHeroInfo: 5 3 2 11|12", hero.ToSting());
        Assert.Throws<FormatException>(() => new GameHeroInfo("5|3"));
        // The level is read from the key that levelAttrId names, here "14". The zero in the lock
        // list is dropped as in the text form.
        var profile = Json.Object().With("14", 4).With("skin", 1).With("lock", Json.List([9, 0, 8]));
        Assert.Equal("GameHeroInfo: 6 4 1 9|8", new GameHeroInfo(6, profile, levelAttrId: 14).ToSting());
    }

    [Fact]
    public void SeatsTeamsAndNeutralSidesAreFoundById()
    {
        var logic = new Match().Logic;
        var person = logic.MakePlayer(1, 1);
        var computer = logic.MakeAi(3, 2, brain: 0, AiMode.Normal);
        var rebels = logic.MakeNpc(99, 0, true);
        var team = logic.GetGroupPlayer(2);
        // The first call adds the team to PlayerList, and the second finds the same object again.
        Assert.Equal((12, true), (team.id, ReferenceEquals(team, logic.GetGroupPlayer(2))));
        Assert.Equal(
            [("", "1", true), ("电脑-2", "3", true), ("叛军", "", false), ("蓝队", "", false)],
            logic.PlayerList.Select(player => (player.name, player.userId, player.isPlayer))
        );
        Assert.False(computer.ai);
        logic.RefreshPlayerRelation();
        // A side counts as its own partner, and the team entry is not counted. The computer thus
        // has itself as partner, and the person and the rebels as foes.
        Assert.Equal(
            [(2, 1), (2, 1), (2, 1), (2, 1)],
            logic.PlayerList.Select(player => (player.targetNumber, player.partnerNumber))
        );

        logic.StopPlayer(rebels);
        logic.StopPlayer(rebels);
        // Stopping the rebels twice lowers the count of foes once, from 2 to 1.
        Assert.Equal((1, 1), (person.targetNumber, person.partnerNumber));
        Assert.Same(person.account, logic.FindAccount(1));
        // No side has the id 2, which is only the computer's group, and the text "1" does not
        // match the number 1. Both lookups must give null to pass.
        Assert.Null(logic.FindAccount(2) ?? logic.FindAccount("1"));
    }

    [Fact]
    public void LosingTheBaseEliminatesASideAndMakesItsBuildingsNeutral()
    {
        var match = new Match();
        var loser = match.Logic.MakePlayer(1, 0);
        var other = match.Logic.MakePlayer(2, 0);
        var castle = match.Build(5, 5, "castle", loser, troops: 40);
        var house = match.Build(8, 5, "house", loser);
        var troops = match.Troops(6, 5, loser);
        match.Build(20, 5, "house", other);
        castle.strengthenId = 3;
        castle.toolId = 4;
        match.Logic.RefreshPlayerRelation();

        match.Logic.RemoveBuild(1, castle);
        Assert.Equal((false, false, 0, 0), (loser.live, troops.live, loser.buildList.Count, loser.account.buildNum));
        // The lost castle is turned into a first-level camp. It keeps its 40 troops but loses its
        // strengthening and its badge.
        Assert.Equal(
            ("camp", "train", 1, 40, 0, 0),
            (
                castle.MapProp.Key,
                castle.ParentKey,
                castle.ParentLevel,
                castle.BattleProp.Health,
                castle.strengthenId,
                castle.toolId
            )
        );
        Assert.Equal(("house", 0, null), (house.MapProp.Key, house.GetIdentity(), house.Account));
        Assert.Equal((0, 1), (other.targetNumber, other.partnerNumber));

        // Losing a shrine eliminates its whole team.
        var one = match.Logic.MakePlayer(3, 4);
        var two = match.Logic.MakePlayer(4, 4);
        var three = match.Logic.MakePlayer(5, 3);
        // The shrine's row sets bindGroup. Player 4 falls without having lost a building, because
        // he shares group 4 with the owner, and the owner's house does not save him. Player 5 is
        // in group 3 and stays.
        var shrine = match.Build(30, 5, "shrine", one);
        match.Build(31, 5, "house", one);
        match.Logic.DestroyBuild(shrine);
        Assert.Equal([false, false, true], new[] { one, two, three }.Select(player => player.live));
    }

    [Fact]
    public void GoldAndExperienceFollowTheRulesOfTheMap()
    {
        var match = new Match(map: map => map.MapConfig = new() { GoldMultiplier = 1.5f, ExpMultiplier = 1.5f });
        var player = match.Logic.MakePlayer(1, 0);
        match.Logic.AddExp(1, -40, default);
        match.Logic.AddGold(1, 7);
        match.Logic.AddGold(1, -7);
        match.Board.MapConfig!.GoldDisabled = true;
        match.Logic.AddGold(1, 100);
        match.Logic.AddGold(9, 100);
        // AddExp turns -40 into a gain of 40 * 1.5 = 60. The gold gain of 7 * 1.5 = 10.5 counts as
        // 10, and the loss of 7 is not multiplied, which leaves 3. Disabled gold and the unknown
        // id 9 change nothing.
        Assert.Equal((60, 3), (player.exp, player.gold));
        // The additions pile up to 0, 10 and 11 cards, so the price rises with the eleventh.
        Assert.Equal(
            [1, 1, 2],
            new[] { 0, 10, 1 }.Select(more =>
            {
                player.account.cardList.AddRange(new int[more]);
                return match.Logic.RefreshLevelUpCardGold(player);
            })
        );
    }
}
