/*
 * Plays real battles through GameDriver and checks the hints and advice that appear. The helpers
 * IsShownTheAttack and IsBeaten both set the troops and play on before they answer, so using them
 * as the condition of PlayUntil pushes the match towards the wanted state at each try. The race
 * test instead decides the match at once, by letting a rival's army reach the target.
 */
namespace Hexmarch.Tests.Match;

using global::Core.Defines;
using global::Game.Basics;
using Kiv;
using static GameDriver;

/// <summary>What the game says to somebody who could win, and to somebody who has lost.</summary>
public sealed class AdviceTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhoIsFarAheadInTheCampaignIsShownTheAllOutAttackOnce(string language)
    {
        using var game = InBattle("challenge/1", language);
        var own = PlayerService.single.GetCurrentPlayer()!;
        // Leaves the enemy only the capital, so that from here on the numbers of men decide
        // whether the hint shows.
        foreach (var build in game.Buildings.Where(build => !IsOwn(build) && build != game.EnemyCapital))
            game.HandOver(build, own);
        // Holding nearly all buildings is not enough while the men are 10 against 40 in each; the
        // hint comes with 20 against 1.
        Assert.False(IsShownTheAttack(game, own: 10, enemies: 40));
        game.PlayUntil(() => IsShownTheAttack(game, own: 20, enemies: 1), "the hint");
        game.Screenshot("hint-far-ahead");
        game.Click(game.EnemyCapital);
        game.Expect("HINT_ALL_OUT");
        game.Screenshot("hint-all-out");
        game.Click("HUD_ALL_ATTACK");
        game.Play(1);
        Assert.False(game.Shows("HINT_FAR_AHEAD"));
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ADefeatSaysWhatWasMissing(string language)
    {
        using var game = InBattle("challenge/1", language);
        game.PlayUntil(() => IsBeaten(game), "the defeat", seconds: 90);
        game.Settle();
        game.Expect("ADVICE_GUARD");
        game.Screenshot("defeat-advice");
    }

    /// <summary>The capital still stands then, however few men it has.</summary>
    [Fact]
    public void WhoLosesARaceReadsWhoHasWonIt()
    {
        using var game = InBattle("challenge/12", English);
        // Single also checks the level: it fails unless exactly one building has a name to show.
        var target = game.Buildings.Single(build => build.State.ShowName.Length > 0);
        game.Match.GameModule.FrameModule.WithoutFrames(() =>
        {
            var rules = game.Match.GameModule.GameLogicModule;
            // The rival must be a player whose own base is not the target, so that he has to
            // capture it.
            var rival = rules.PlayerList.Last(side => side.isPlayer && side.baseBuild != target.Data);
            var army = rules.MakeUnit(rival.account, target.Offset, characterId: 1, level: 1, score: 1, num: 1000)!;
            // The army is made on the target's own cell and marked as moving, so ReachBuild can
            // treat it as just arriving without any march.
            army.status = GameUnitStatus.Moving;
            rules.ReachBuild(army, rules.FindBuild(target.Offset)!);
        });
        game.RunUntil(() => game.IsOver, "the defeat");
        game.Settle();
        // The text must give a time starting with 00:, so the capture has to come early in the
        // match.
        Assert.Contains(game.Texts, text => text.Contains(" took the building with the golden name after 00:"));
        game.Expect("ADVICE_CAPTURE");
        game.Screenshot("race-lost");
    }

    /// <summary>Plays for two seconds with so many men in each building.</summary>
    private static bool IsShownTheAttack(GameDriver game, int own, int enemies)
    {
        // Sets every building again at each call, so fights and growth since the last try do not
        // add up.
        foreach (var build in game.Buildings)
            game.SetTroops(build, IsOwn(build) ? own : enemies);
        game.Play(2);
        return game.Shows("HINT_FAR_AHEAD");
    }

    /// <summary>Plays for two seconds with an empty capital beside full enemies.</summary>
    private static bool IsBeaten(GameDriver game)
    {
        foreach (var build in game.Buildings)
            game.SetTroops(build, build.State.Relation == Relation.Enemy ? build.State.AllHealth : 0);
        game.Play(2);
        return game.IsOver;
    }
}
