namespace Hexmarch.Tests.Match;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Defines;
using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>The first campaign map as a player lives it: the start, an order, the pause, the win, and its replay.</summary>
public sealed class CampaignJourneyTests
{
    /// <summary>Decides which talents are offered.</summary>
    private const int OfferSeed = 1;
    private const int LastMap = 12;

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheFirstMapIsWonWithThePointerAndItsReplayEndsTheSameWay(string language)
    {
        using var game = InBattle("challenge/1", language, waitForStart: false);
        game.IsInLockStep = true;
        PlayerService.single.GamePlayerModule!.OfferRandom.Reseed(OfferSeed);
        var gold = GameSingleManager.single.GetUserAttr("gold");
        game.Expect("GAME_READY");
        game.Screenshot("match-ready");
        game.Expect("GAME_START");
        game.WaitForStart();

        TakeTheNeighbour(game);
        PauseAndGoOn(game);
        UpgradeAndCast(game);
        game.Conquer();

        game.Expect("胜利");
        game.Screenshot("match-won");
        Assert.Contains(game.Commands, command => command.action == GameAction.SelectCard);
        var record = Assert.Single(GameSingleManager.single.GetRecords());
        var time = DateTools.GetEasyFormatTime(record["duration"].Int);
        Assert.InRange(Global.gameTime / 1000 - record["duration"].Int, 0, 1);
        Assert.Superset(
            new HashSet<string> { time, $"+{Prices.Victory(mapId: 1)}", "+50", Local("新纪录") },
            game.Texts.ToHashSet()
        );
        Assert.Equal(gold + Prices.Victory(mapId: 1), GameSingleManager.single.GetUserAttr("gold"));
        Assert.Equal("success", record["result"].Text);

        var end = Replays.Fingerprint(game);
        game.Click("BATTLE_REPLAY");
        game.WaitForScene("Record");
        Replays.SeekTo(game, 0.6f);
        game.Play(3);
        game.Screenshot("replay");
        Replays.WatchToTheEnd(game);
        Assert.Equal(end, Replays.Fingerprint(game));
        game.Expect("胜利");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheVictoryOnTheLastMapEndsTheCampaignAndOffersWhatToPlayNext(string language)
    {
        using var game = InBattle($"challenge/{LastMap}", language, WinTheMapsBeforeTheLast);
        BeatAllRivals(game);
        game.Expect("CAMPAIGN_WON");
        game.Screenshot("match-campaign-won");
        game.Click("BTN_CONTINUE");
        game.WaitForScene("Main");
        game.Expect($"{LastMap}/{3 * LastMap}");
        game.LookAtMenu("campaign-is-won");

        game.Click("CAMPAIGN_NEXT_STARS");
        game.ExpectGone("CAMPAIGN_WON_NEXT");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        Assert.Equal(
            (1, "hard"),
            (GameSingleManager.single.GetSelectChallengeMapId(), GameSingleManager.single.GetMapMode())
        );
    }

    private static void WinTheMapsBeforeTheLast()
    {
        for (var map = 1; map < LastMap; map++)
            MenuSteps.WinCampaignMap(map, seconds: 100);
    }

    private static void BeatAllRivals(GameDriver game)
    {
        var rules = game.Match.GameModule.GameLogicModule;
        foreach (var rival in PlayerService.single.GetPlayerList()!.Where(side => side.id != Global.playerId))
            game.Match.GameModule.FrameModule.WithoutFrames(() => rules.StopPlayer(rival));
        game.PlayUntil(() => game.IsOver, "the victory");
        game.Settle();
    }

    private static void TakeTheNeighbour(GameDriver game)
    {
        var capital = game.OwnCapital;
        var neighbour = game.Neighbours(capital).First(build => !IsOwn(build));
        game.Drag(
            [capital, neighbour],
            beforeRelease: () =>
            {
                game.Screenshot("match-drag", fine: true);
            }
        );
        game.PlayUntil(() => BigGameService.single.Units.Any(unit => unit.State.IsSelf), "troops on the road");
        game.PlayUntil(() => IsOwn(neighbour), "the capture", seconds: 60);
    }

    private static void UpgradeAndCast(GameDriver game)
    {
        var capital = game.OwnCapital;
        game.Click(capital);
        game.Click(GameCoreManager.single.Get<BuildDefine>("fort")!.Name);
        game.PlayUntil(() => capital.State.Key == "fort", "the upgrade");

        // Let go over the HUD, the skill is taken back.
        game.Drag("skillDrag", capital, beforeRelease: () => game.MoveTo(game.PlaceOf("skillDrag")));
        game.Drag("skillDrag", capital);
        game.Play(1);
        var cast = Assert.Single(game.Commands, command => command.action == GameAction.UseSkill);
        Assert.Equal(MathTools.ToVector2Byte(capital.Offset), cast.data![^1]);
    }

    private static void PauseAndGoOn(GameDriver game)
    {
        Assert.InRange(GameTimeIn(4), 3800, 4200);
        game.Click("BATTLE_FASTER");
        game.Click("BATTLE_FASTER");
        Assert.InRange(GameTimeIn(4), 7600, 8400);

        game.Click("BATTLE_PAUSE");
        game.Screenshot("match-pause");
        Assert.Equal(0, GameTimeIn(70));
        game.Click("BATTLE_SETTINGS");
        game.Click("SETTING_DEPLOY_TAP");
        game.Screenshot("match-settings");
        Assert.Equal("tap", game.Common.GetSetting("deployHandle").Text);
        game.Click("SETTING_DEPLOY_SWITCH");
        game.Click(new Vector2(20, 20));
        game.Settle();
        game.Click("BTN_CONTINUE");
        Assert.InRange(GameTimeIn(4), 7600, 8400);

        game.Click("BATTLE_NORMAL_SPEED");
        Assert.InRange(GameTimeIn(4), 3800, 4200);
        game.Click("BATTLE_SLOWER");
        game.Click(game.PlaceOf("BATTLE_SLOWER"));
        Assert.Equal(0.5f, Stage.Clock.Scale);
        game.Click("BATTLE_FASTER");

        int GameTimeIn(float seconds)
        {
            game.Play(0.2f);
            var before = Global.gameTime;
            game.Play(seconds);
            return Global.gameTime - before;
        }
    }
}
