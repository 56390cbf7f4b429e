/*
 * Gives up a short campaign battle in the constructor and checks that its replay reproduces it
 * under pausing, seeking, another speed, another side and another difficulty. xUnit creates a new
 * instance for each test case, so a test starts from its own finished battle, which Dispose
 * closes. The yardsticks are _end, the fingerprint of the finished match, and _length, its game
 * time. Watch leads from the result to the replay.
 */
namespace Hexmarch.Tests.Match;

using global::Game;
using global::Core.Defines;
using global::Game.Effects;
using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>The replay's controls, on a minute of the first campaign map that was given up.</summary>
public sealed class ReplayTests : IDisposable
{
    private readonly GameDriver _game = InBattle("challenge/1");
    private readonly string _end;
    private readonly int _length;

    public ReplayTests()
    {
        foreach (var neighbour in _game.Neighbours(_game.OwnCapital))
        {
            _game.Drag([_game.OwnCapital, neighbour]);
            _game.Play(30);
        }
        _game.GiveUp();
        // Fingerprint plays on for half a second before it reads, so _length is taken after it and
        // belongs to the same moment as the hash.
        _end = Replays.Fingerprint(_game);
        _length = Global.gameTime;
    }

    private static Json Record => GameSingleManager.single.GetRecords()[0];

    public void Dispose() => _game.Dispose();

    [Fact]
    public void ItSeeksForwardsAndBackAndAlwaysEndsAsTheMatchDid()
    {
        Watch();
        _game.Click("REPLAY_PAUSE");
        Replays.SeekTo(_game, 0.5f);
        // The bar is clicked at a pixel, so the time may miss the half by 3 % of the length.
        Assert.InRange(Global.gameTime, _length * 0.47, _length * 0.53);
        // The replay is paused, so the half second that Fingerprint plays must not advance it.
        // Otherwise the readings at 0.5 could not be compared.
        var middle = Replays.Fingerprint(_game);
        _game.Expect($"00:{DateTools.GetEasyFormatTime(Global.gameTime / 1000)}");
        Replays.SeekTo(_game, 0.9f);
        Assert.NotEqual(middle, Replays.Fingerprint(_game));
        Replays.SeekTo(_game, 0.5f);
        // Going back from 0.9 has to rebuild the same world, buildings included, that the first
        // seek forwards reached.
        Assert.Equal(middle, Replays.Fingerprint(_game));

        _game.Click("REPLAY_SPEED_2");
        // Choosing a speed must not set a paused replay going.
        Assert.Equal(middle, Replays.Fingerprint(_game));
        _game.Click("REPLAY_PLAY");
        _game.Play(0.2f);
        var before = Global.gameTime;
        _game.Play(3);
        // Three seconds at double speed are 6000 ms of game time, with 400 ms allowed either way.
        Assert.InRange(Global.gameTime - before, 5600, 6400);
        Replays.WatchToTheEnd(_game);
        Assert.Equal(_end, Replays.Fingerprint(_game));

        // From the end: back into the match, and from its beginning.
        Replays.SeekTo(_game, 0.7f);
        Assert.False(_game.IsOver);
        Replays.WatchToTheEnd(_game);
        Assert.Equal(_end, Replays.Fingerprint(_game));
        _game.Click("REPLAY_PLAY");
        // Play at the end starts the record over, so the time is near zero again and not near
        // _length.
        Assert.True(Global.gameTime < 3000);
        Replays.WatchToTheEnd(_game);
        Assert.Equal(_end, Replays.Fingerprint(_game));
    }

    [Fact]
    public void WhatHappenedDuringAJumpIsNoNews()
    {
        Watch();
        _game.Click("REPLAY_PAUSE");
        Replays.SeekTo(_game, 0.9f);
        _game.Run(0.5f);
        // Proves that the jump passed over a capture. Without one, the missing news would mean
        // nothing.
        Assert.Contains(_game.Neighbours(_game.OwnCapital), IsOwn);
        Assert.DoesNotContain(
            Scenes.FindAll<Hexmarch.Engine.Canvases.StyledBox>(),
            box => box.HasClass("hud-news-swatch") && box.SceneObject.IsShown
        );
    }

    [Fact]
    public void ItCanBeWatchedFromTheOtherSideAndLeftWhilePaused()
    {
        Watch();
        var enemy = _game.EnemyCapital;
        Assert.Equal(_game.View.FreeCamera.normal, _game.View.FreeCamera.process);
        _game.Click(_game.Page.state["playerList"][1]["user"]["name"].Text);
        // The click on the second player's name moved the point of view, so IsOwn now answers for
        // that side.
        Assert.True(IsOwn(enemy));

        _game.Press(Key.Space);
        Assert.Equal(0, Stage.Clock.Scale);
        _game.Run(0.1f);
        _game.Press(Key.P);
        Assert.Equal(1, Stage.Clock.Scale);
        _game.Run(0.1f);
        _game.Press(Key.P);
        Assert.Equal(0, Stage.Clock.Scale);
        _game.Press(Key.Escape);
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Login");
        // A clock left at 0 would freeze the next scene, so leaving has to restore its speed even
        // from a pause.
        Assert.Equal(1, Stage.Clock.Scale);
    }

    [Fact]
    public void ItIsPlayedWithItsOwnHandicapAndLeavesThePlayersChoiceAlone()
    {
        // Set after the match was played. The replay has to run with the match's own 0, and the 3
        // has to remain the player's choice.
        GameSingleManager.single.SetDifficulty(3);

        Watch();
        Replays.WatchToTheEnd(_game);

        Assert.Equal(_end, Replays.Fingerprint(_game));
        Assert.Equal(0, global::Game.Defines.GameCoreManager.single.Difficulty);
        Assert.Equal(3, GameSingleManager.single.GetDifficulty());
    }

    [Fact]
    public void TheRingsOfAFallenCapitalEndWhenThePausedReplayGoesBack()
    {
        Watch();
        _game.Play(1);
        var capital = _game.Buildings.First(build => build.State is { Family: BuildFamily.Base, Account: not null });
        var sides = PlayerService.single.GetPlayerList()!;
        _game.HandOver(capital, sides.First(side => side.isPlayer && side.account != capital.State.Account));
        _game.RunUntil(() => Scenes.FindAll<CaptureEffect>().Count > 0, "the rings");
        _game.Press(Key.P);
        // The clock stands still during the pause, so the rings cannot run out by themselves. Only
        // the jump back can end them.
        Replays.SeekTo(_game, 0.1f);
        Assert.Empty(Scenes.FindAll<CaptureEffect>());
    }

    [Theory]
    [InlineData("no frames")]
    [InlineData("damaged frames")]
    [InlineData("no map")]
    public void ARecordThatCannotBePlayedSaysSoAndLeadsBack(string fault)
    {
        // "no frames" saves the bytes under another key, "damaged frames" saves three bytes under
        // "data" that are no record, and "no map" leaves the file alone and changes the map type
        // in the record's entry.
        var file = Global.RecordWithId(Record["id"].Int);
        if (fault == "no map")
            GameSingleManager.single.SaveRecord(Record.With("mapType", "match"));
        else
            Manager.SaveToZip(file, new SavedMap { [fault == "no frames" ? "other" : "data"] = [0xc1, 2, 3] });

        _game.Click("BATTLE_REPLAY");
        _game.Expect("REPLAY_FAILED");
        Errors.Expect("could not be loaded");
        _game.Click("BTN_CONFIRM");
        _game.WaitForScene("Login");
    }

    private void Watch()
    {
        _game.Click("BATTLE_REPLAY");
        _game.WaitForScene("Record");
    }
}
