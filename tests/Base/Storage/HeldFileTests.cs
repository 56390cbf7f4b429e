namespace Hexmarch.Tests;

using Kiv;

/// <summary>Files that another program has open, as virus scanners and backups do on Windows.</summary>
public sealed class HeldFileTests : IDisposable
{
    private readonly DataFolder _folder = new();
    private readonly string _path;

    public HeldFileTests()
    {
        _path = _folder.At("file");
        File.WriteAllText(_path, "old");
    }

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void AProfileThatIsReadForAMomentIsSavedAllTheSame()
    {
        CacheTools.LoadPlayer("42");
        CacheTools.SetVal("gold", 5, player: true);
        using (new HeldFile(_folder.At("data/42PlayerCache"), tries: 3))
            CacheTools.SetVal("gold", 6, player: true);
        CacheTools.LoadPlayer("42");
        Assert.Equal(6, CacheTools.GetVal("gold", 0, player: true));
    }

    [Fact]
    public void ABattleWaitsOnceForAProfileThatStaysOpen()
    {
        CacheTools.LoadPlayer("42");
        CacheTools.SetVal("gold", 5, player: true);
        var profile = _folder.At("data/42PlayerCache");
        using (new HeldFile(profile))
        {
            var waited = 0;
            SafeFile.Pause = pause => waited += pause;
            CacheTools.SetVal("gold", 6, player: true);
            Assert.Equal(310, waited);
            for (var gold = 7; gold < 17; gold++)
                CacheTools.SetVal("gold", gold, player: true);
            Assert.Equal(310 + 10 * 30, waited);
        }
        CacheTools.SetVal("gold", 17, player: true);
        CacheTools.LoadPlayer("42");
        Assert.Equal(17, CacheTools.GetVal("gold", 0, player: true));
        Errors.Expect("could not be saved");
    }

    [Theory]
    [InlineData(7, "42")]
    [InlineData(null, "somebody else")]
    public void AStoreThatAnotherProgramKeepsForItselfIsNotDamaged(int? tries, string player)
    {
        CacheTools.LoadPlayer("42");
        CacheTools.SetVal("gold", 5, player: true);
        CacheTools.LoadPlayer("42");
        CacheTools.SetVal("gold", 6, player: true);
        CacheTools.LoadPlayer("somebody else");
        var profile = _folder.At("data/42PlayerCache");
        using (var other = File.Open(profile, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            SafeFile.Pause = _ =>
            {
                if (--tries == 0)
                    other.Dispose();
            };
            if (tries is null)
                Assert.Equal(profile, Assert.Throws<FileInUseException>(() => CacheTools.LoadPlayer("42")).Path);
            else
                CacheTools.LoadPlayer("42");
            SafeFile.Pause = Thread.Sleep;
        }
        Assert.Equal($"{player}PlayerCache", PlayerCache.FileName.Replace('+', ' '));
        CacheTools.SetVal("name", player, player: true);

        CacheTools.LoadPlayer("42");
        Assert.Equal(6, CacheTools.GetVal("gold", 0, player: true));
        Assert.DoesNotContain(_folder.Files, file => file.Contains("damaged"));
    }

    [Fact]
    public void AFileThatIsReadForAMomentIsDeleted()
    {
        using (new HeldFile(_path, tries: 3))
            SafeFile.Delete(_path);
        Assert.False(File.Exists(_path));
    }

    [Fact]
    public void WhatStaysInUseStaysWholeAndOnlyALostSaveIsAnError()
    {
        using var log = PlatformLog.Capture();
        using (new HeldFile(_path))
        {
            SafeFile.Delete(_path);
            Assert.Contains(_path, Assert.Single(log.Texts));
            var error = Assert.Throws<FileInUseException>(() => SafeFile.Write(_path, "new"u8));
            Assert.Contains(_path, error.Message);
        }
        Assert.Equal("old", File.ReadAllText(_path));
        Assert.Equal([_path], _folder.Files);
    }

    [Fact]
    public void ALogGoesOnWhileTheFormerOneIsReadAndNeverGrowsTooLong()
    {
        using var console = PlatformLog.Capture();
        var log = _folder.At("log.txt");
        File.WriteAllText(_folder.At("log-old.txt"), "older");
        File.WriteAllText(log, "the first run\n");
        using (new HeldFile(_folder.At("log-old.txt")))
        {
            using var file = new LogFile(_folder.Path, maxLength: 100);
            PlatformLog.Info("the second run");
            Assert.Matches("(?s)the first run.*the second run", File.ReadAllText(log));
            PlatformLog.Info(new string('x', 100));
            PlatformLog.Info("and on");
            Assert.Matches(@"^\S+ \S+ Info: and on\s*$", File.ReadAllText(log));
        }
    }
}
