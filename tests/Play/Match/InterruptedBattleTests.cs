namespace Hexmarch.Tests.Match;

using global::Game;
using global::Game.Managers;
using MessagePack;
using static GameDriver;

/// <summary>Battles that the end of the program cuts short, whatever ends it.</summary>
public sealed class InterruptedBattleTests
{
    /// <summary>A frame with one command, of which only the beginning was written.</summary>
    private const byte HalfAFrame = 0x91;

    [Theory]
    [InlineData("challenge/1")]
    [InlineData("match/3/301")]
    public void TheBattleStandsAmongTheReplaysUpToItsLastMoment(string map)
    {
        using var game = InBattle(map);
        game.Drag([game.OwnCapital, game.Neighbours(game.OwnCapital)[0]]);
        game.Play(40);
        game.Click("BATTLE_PAUSE");
        var end = Replays.Fingerprint(game);
        var length = Global.gameTime;
        var player = GameSingleManager.single.GetUserId();

        game.Restart();
        using (var file = File.Open(Assert.Single(RunningRecords()), FileMode.Append))
            file.WriteByte(HalfAFrame);
        WriteZeros(Global.RecordWithId(1) + ".running", player);
        LogIn(game);
        Assert.Empty(RunningRecords());
        Assert.Equal("interrupted", GameSingleManager.single.GetRecords()[^1]["result"].Text);
        Replays.Open(game, ^1);
        Replays.WatchToTheEnd(game);
        Assert.Equal(end, Replays.Fingerprint(game));
        Assert.Equal(length, Global.gameTime);
    }

    [Theory]
    [InlineData("ended", 1)]
    [InlineData("left", 0)]
    public void ABattleThatThePlayerHasEndedIsNotKeptAgain(string how, int records)
    {
        using var game = InBattle("challenge/1");
        game.Play(2);
        if (how == "ended")
            game.GiveUp();
        else
            game.JumpTo("Main");
        game.Restart();
        LogIn(game);
        Assert.Equal(records, GameSingleManager.single.GetRecords().Count);
    }

    /// <summary>On Windows a virus scanner or a backup may do so.</summary>
    [Fact]
    public void TheNextBattleRunsWhileAnotherProgramReadsTheRecordOfTheOneThatWasLeft()
    {
        using var game = InBattle("challenge/1");
        game.RunUntil(() => RunningRecords().Length > 0, "the record");
        using var held = new HeldFile(RunningRecords()[0]);
        game.JumpTo("Main");
        // What fails there leaves half a battle behind, and the next one would hang.
        Errors.ExpectNone();
        // Records are named after the second in which their battle begins. No player is as quick as this test.
        Thread.Sleep(1000);
        SelectMap("challenge/1");
        game.JumpTo("Single");
        game.WaitForStart();
    }

    /// <summary>A power cut may leave zeros where the description should stand.</summary>
    private static void WriteZeros(string path, string player) =>
        File.WriteAllBytes(
            path,
            [.. MessagePackSerializer.Serialize(player), .. MessagePackSerializer.Serialize(new string('\0', 20))]
        );

    private static string[] RunningRecords() =>
        Directory.GetFiles(Path.GetDirectoryName(Global.RecordWithId(0))!, "*.running");

    private static void LogIn(GameDriver game)
    {
        game.Click("LOGIN_PLAY");
        game.WaitForScene("Main");
    }
}
