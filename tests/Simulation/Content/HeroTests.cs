namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>What a player pays for a hero's levels and tricks, in matches with the game's own tables.</summary>
public class HeroTests
{
    private const int TopLevel = 11;
    private const int Many = 300;

    public static TheoryData<int> Heroes => [.. new Match(content: true).Tables.GetAll<Hero>().Select(hero => hero.Id)];

    [Theory]
    [MemberData(nameof(Heroes))]
    public void EachLevelAndEachTrickForBlowsIsFelt(int hero)
    {
        int[] tricks =
        [
            .. new Match(content: true)
                .Tables.GetAll<Trick>()
                .Where(trick => trick.Type == "hero" && HelpsBlows(trick))
                .Select(trick => trick.Id),
        ];
        Assert.NotEmpty(tricks);
        (int House, int Castle, int Road) former = default;
        for (var level = 1; level <= TopLevel; level++)
        {
            var bare = KilledBy(hero, level, trick: 0);
            Assert.True(bare.House >= former.House && bare.Castle >= former.Castle && bare.Road >= former.Road);
            former = bare;
            foreach (var trick in tricks)
            {
                var better = KilledBy(hero, level, trick);
                Assert.True(
                    better.House > bare.House && better.Castle > bare.Castle && better.Road > bare.Road,
                    $"trick {trick} does nothing at level {level}: {bare}, {better}"
                );
            }
        }
        Assert.True(former.Road > KilledBy(hero, level: 1, trick: 0).Road);
    }

    [Fact]
    public void TheHealerHelpsEveryBuildingInReachThatHasRoom()
    {
        var match = new Match(content: true);
        var side = match.Side(1);
        var home = match.Build(10, 10, "camp", side, 60);
        GameBuild[] others =
        [
            .. new[] { 7, 8, 9, 11, 12, 13 }.Select(x => match.Build(x, 10, "wharf", side, x < 11 ? 50 : 20)),
        ];
        match.Logic.Ready();
        var healer = match.Tables.GetAll<Hero>().Single(row => row.Key == "healer").Id;
        Recruit(match, side, healer, level: 1, trick: 0);
        match.Run(2000);
        Assert.Equal([50, 50, 50, 24, 24, 24], others.Select(build => build.BattleProp.Health));
        Assert.Equal(60, home.BattleProp.Health);
    }

    private static bool HelpsBlows(Trick trick) =>
        trick
            .TargetEffect.Of(DefineType.UnitByte)
            .Values.OfType<StrategyEffect>()
            .Any(effect => effect.Attrs.Get("attack") > 0 || effect.Attrs.Get("kills") > 0);

    /// <summary>The losses of a house and of a castle to his first blow, and of troops who meet him on the road.</summary>
    private static (int House, int Castle, int Road) KilledBy(int hero, int level, int trick)
    {
        return (Blow("house"), Blow("castle"), Meeting());

        int Blow(string target)
        {
            var (match, _, goal) = SetOut(target);
            while (goal.BattleProp.Health == Many && match.Logic.GameTime < 60000)
                match.Run(match.Logic.GameTime + 200);
            return Many - goal.BattleProp.Health;
        }

        int Meeting()
        {
            var (match, unit, goal) = SetOut("house");
            match.Logic.GoTo(2, goal.GetPosition(), match.Logic.FindBuild("2,2")!.GetPosition(), 1f, null);
            var troops = match.Logic.UnitList[^1];
            while (unit.live && match.Logic.GameTime < 60000)
                match.Run(match.Logic.GameTime + 200);
            return Many - troops.BattleProp.Health;
        }

        (Match, GameUnit, GameBuild) SetOut(string target)
        {
            var match = new Match(content: true);
            var me = match.Side(1);
            var home = match.Build(2, 2, "camp", me, 30);
            var goal = match.Build(12, 2, target, match.Side(2, character: 6), Many);
            goal.LastRecoveryTime = int.MaxValue / 2;
            match.Road(home, goal).Logic.Ready();
            var unit = Recruit(match, me, hero, level, trick);
            Assert.Equal("", match.Logic.HandleGameAction(new(1, GameAction.UnitMove, [unit.IdProp.Id, "12,2"])));
            return (match, unit, goal);
        }
    }

    private static GameUnit Recruit(Match match, GamePlayer side, int hero, int level, int trick)
    {
        side.heroNumber = 1;
        side.account.heroMap = new() { [hero] = new($"{hero}|{level}|{trick}|0|0|0|0|0") };
        match.Run(200);
        Assert.Equal("", match.Logic.HandleGameAction(new(side.id, GameAction.UnitRecruit, [hero])));
        return side.heroUnit[0];
    }
}
