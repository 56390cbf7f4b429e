namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Text;
using Kiv;

public sealed class StoreTests : IDisposable
{
    private readonly DataFolder _folder = new();

    public StoreTests()
    {
        CacheTools.LoadData();
        CacheTools.LoadPlayer("42");
    }

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void ValuesSurviveARestartInTheirOwnStore()
    {
        CacheTools.SetVal("gold", 5, player: true);
        CacheTools.SetVal("gold", 0.5f, player: false);
        CacheTools.SetObjVal("page", Json.Parse("""{"a":[1]}"""), player: false);
        CacheTools.SetPlayer([new("name", "阿"), new("done", true)]);
        Restart("a b/c");
        Assert.Equal(
            (7, 0.5f, 7),
            (
                CacheTools.GetVal("gold", 7, true),
                CacheTools.GetVal("gold", 1f, false),
                CacheTools.GetVal("silver", 7, false)
            )
        );
        Assert.Equal(1, CacheTools.GetObjVal("page", "{}", player: false)["a"][0].Int);
        Assert.True(CacheTools.GetArrVal("page", "[]", player: false).IsMissing);
        // The player's store remembers the default that was asked for, the device's does not.
        Assert.Equal((true, false), (PlayerCache.HasKey("gold"), DataCache.HasKey("silver")));
        CacheTools.SavePlayer();
        Assert.True(File.Exists(_folder.At("data/a+b%2fcPlayerCache")));

        Restart("42");
        Assert.Equal(
            ("5", "阿", true),
            (
                CacheTools.GetVal("gold", "", true),
                CacheTools.GetVal("name", "", true),
                CacheTools.GetVal("done", false, true)
            )
        );
    }

    [Fact]
    public void KeysAreRemovedByNameByPrefixOrAllAtOnce()
    {
        foreach (var key in new[] { "api", "api12", "xapi", "other" })
            CacheTools.SetVal(key, key, player: false);
        CacheTools.SetVal("api7", 1, player: true);
        CacheTools.RemovePrefix(CachePrefix.API);
        CacheTools.RemoveKey("other");
        Restart("42");
        Assert.Equal(
            [false, false, true, false, false],
            [
                DataCache.HasKey("api"),
                DataCache.HasKey("api12"),
                DataCache.HasKey("xapi"),
                DataCache.HasKey("other"),
                PlayerCache.HasKey("api7"),
            ]
        );
        CacheTools.Clear();
        Restart("42");
        Assert.False(DataCache.HasKey("xapi"));
    }

    [Fact]
    public void AFolderInThePlaceOfAStoreIsMovedAway()
    {
        Directory.CreateDirectory(_folder.At("data/DataCache"));
        CacheTools.LoadData();
        CacheTools.SetVal("gold", 6, player: false);
        Assert.True(File.Exists(_folder.At("data/DataCache")));
        Errors.Expect("DataCache.damaged");
    }

    [Fact]
    public void ADamagedStoreIsRenamedAndAnEmptyOneIsUsed()
    {
        CacheTools.SetVal("gold", 5, player: false);
        var file = _folder.At("data/DataCache");
        var whole = File.ReadAllBytes(file);
        File.WriteAllBytes(file, whole[..^20]);
        using (var log = new LogCapture())
        {
            CacheTools.LoadData();
            Assert.Contains("DataCache.damaged", log.Texts.Single());
        }
        Assert.Equal(1, CacheTools.GetVal("gold", 1, player: false));
        Assert.Equal(whole[..^20], File.ReadAllBytes(file + ".damaged"));
        CacheTools.SetVal("gold", 6, player: false);
        Restart("42");
        Assert.Equal(6, CacheTools.GetVal("gold", 1, player: false));
        Errors.Expect("the store cannot be read");
    }

    [Theory]
    [InlineData("gone")]
    [InlineData("empty")]
    [InlineData("zeros")]
    [InlineData("cut")]
    public void ADamagedStoreGoesOnWithWhatWasReadLast(string damage)
    {
        CacheTools.SetVal("gold", 5, player: true);
        Restart("42");
        CacheTools.SetVal("gold", 6, player: true);
        var file = _folder.At("data/42PlayerCache");
        var whole = File.ReadAllBytes(file);
        byte[] damaged = damage switch
        {
            "empty" => [],
            "zeros" => new byte[whole.Length],
            _ => whole[..^20],
        };
        File.WriteAllBytes(file, damaged);
        if (damage == "gone")
            File.Delete(file);

        // The second start finds a whole store again.
        for (var start = 0; start < 2; start++)
        {
            Restart("42");
            Assert.Equal(5, CacheTools.GetVal("gold", 0, player: true));
        }
        Errors.Expect("42PlayerCache");
        if (damage != "gone")
            Assert.Equal(damaged, File.ReadAllBytes(file + ".damaged"));
    }

    [Fact]
    public void WhatAFullDiskRefusesIsSavedWhenThereIsRoom()
    {
        var warnings = 0;
        CacheTools.SaveFailed = () => warnings++;
        CacheTools.SetVal("gold", 5, player: true);

        Directory.CreateDirectory(_folder.At("data/42PlayerCache.new"));
        CacheTools.SetVal("gold", 300, player: true);
        CacheTools.SaveFailed = static () => { };
        Assert.Equal((300, 1), (CacheTools.GetVal("gold", 0, player: true), warnings));
        Errors.Expect("could not be saved");

        Directory.Delete(_folder.At("data/42PlayerCache.new"));
        CacheTools.SavePlayer();
        Restart("42");
        Assert.Equal(300, CacheTools.GetVal("gold", 0, player: true));
    }

    [Theory]
    [InlineData("")]
    [InlineData("torn")]
    [InlineData("\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0")]
    public void ADamagedDeviceIdIsFoundInTheNameOfItsOnlyProfile(string damaged)
    {
        var id = Machine.DeviceId;
        CacheTools.LoadPlayer($"{id}:local");
        CacheTools.SetVal("gold", 5, player: true);
        File.WriteAllText(_folder.At("data/device"), damaged);
        Machine.DataFolder = _folder.At("data");
        Assert.Equal(id, Machine.DeviceId);
        Assert.Equal(id, File.ReadAllText(_folder.At("data/device")));
    }

    [Fact]
    public void TheLoginTokenAppearsInNoFileAndNoLog()
    {
        const string secret = "tell-nobody";
        using var log = new LogCapture();
        // An older version stored it in the store file.
        DataCache.SetString("userToken", secret);
        DataCache.Save();
        Assert.True(IsReadable());
        Restart("42");
        Assert.Equal(secret, CacheTools.GetVal("userToken", "none", player: false));
        Assert.False(IsReadable());
        Assert.DoesNotContain(log.Texts, line => line.Contains(secret, StringComparison.Ordinal));
        if (!OperatingSystem.IsWindows())
        {
            foreach (var file in _folder.Files.Where(file => file.Contains("key") || file.Contains(".secret")))
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
        }

        CacheTools.SetVal("userToken", "", player: false);
        Assert.Equal("", CacheTools.GetVal("userToken", "none", player: false));
        foreach (var forget in new Action[] { () => CacheTools.RemoveKey("userToken"), CacheTools.Clear })
        {
            CacheTools.SetVal("userToken", secret, player: false);
            forget();
            Assert.Equal("none", CacheTools.GetVal("userToken", "none", player: false));
        }

        bool IsReadable() =>
            _folder.Files.Any(file => File.ReadAllBytes(file).AsSpan().IndexOf(Encoding.UTF8.GetBytes(secret)) >= 0);
    }

    /// <summary>A script stands in for the desktop's keyring tool and stores what it is given.</summary>
    [Fact]
    public void TheSystemKeyringIsPreferredToAFile()
    {
        if (OperatingSystem.IsWindows())
            return;
        var tool = _folder.At("secret-tool");
        File.WriteAllText(
            tool,
            """
            #!/bin/sh
            kept="$0.$(echo "$@" | sed 's/.*account //')"
            case "$1" in
              store) cat >"$kept" ;;
              lookup) cat "$kept" ;;
              clear) rm "$kept" ;;
            esac
            """
        );
        File.SetUnixFileMode(tool, UnixFileMode.UserRead | UnixFileMode.UserExecute);
        CacheTools.SetVal("userToken", "in the file", player: false);
        ProtectedStorage.System = KeyStore.Keyring(tool);
        Assert.Equal("in the file", CacheTools.GetVal("userToken", "", player: false));
        CacheTools.SetVal("userToken", "令牌", player: false);
        Assert.Equal("令牌", CacheTools.GetVal("userToken", "", player: false));
        Assert.Null(SecretFile.Read("userToken"));

        ProtectedStorage.System = KeyStore.Keyring("/no/such/tool");
        CacheTools.SetVal("userToken", "again in the file", player: false);
        Assert.Equal("again in the file", SecretFile.Read("userToken"));
        // The keyring answers again, and still holds the former token.
        ProtectedStorage.System = KeyStore.Keyring(tool);
        Assert.Equal("again in the file", CacheTools.GetVal("userToken", "", player: false));
    }

    [Fact]
    public void CachedServerListsExpireOrMergeChanges()
    {
        var now = DateTools.GetNowTime();
        CacheTools.SetData("list", 60, ["a"]);
        Assert.Equal(["a"], CacheTools.GetData("list", now + 60)!);
        Assert.Null(CacheTools.GetData("list", now + 70));
        CacheTools.SetJsonData("tree", -1, Json.List(["old"]));
        Json seen = Json.Missing;
        CacheTools.GetData(
            "tree",
            60,
            (Action<Json?> done) => done(Json.Object().With("is", "new")),
            (Json tree) => seen = tree
        );
        CacheTools.GetData("tree", 60, (Action<Json?> _) => Assert.Fail("it is kept"), (Json tree) => seen = tree);
        Assert.Equal("new", seen["is"].Text);

        Assert.Equal("0: ", Merge(null));
        Assert.Equal("0: ", Merge("[]"));
        Assert.Equal("0: a1 b2", Merge("""[{"id":"a","v":1},{"id":"b","v":1},{"id":"b","v":2}]"""));
        var last = CacheTools.GetObjVal("merged", "", player: false)["t"].Int;
        Assert.InRange(last, now, now + 10);
        CacheTools.SetObjVal("merged", CacheTools.GetObjVal("merged", "", player: false).With("t", 5), player: false);
        Assert.Equal("5: a1 b2", Merge(null));
        Assert.Equal("5: a3 b2", Merge("""[{"id":"a","v":3}]"""));
        Assert.StartsWith($"{last / 100}", Merge("[]"));

        static string Merge(string? fetched)
        {
            var text = "";
            CacheTools.GetData(
                "merged",
                "id",
                (last, done) =>
                {
                    text = $"{last}: ";
                    done(fetched is null ? null : Json.Parse(fetched));
                },
                list => text += string.Join(' ', list.Select(item => item["id"].Text + item["v"].Text))
            );
            return text;
        }
    }

    [Fact]
    public void AMergedArrayAppendsNewEntriesAfterTheWholeBatch()
    {
        Assert.Equal("0: ab ac", Merge("ab", "ac"));
        Assert.EndsWith(": ad ac be", Merge("be", "ad"));

        static string Merge(params string[] fetched)
        {
            var text = "";
            CacheTools.GetData(
                "array",
                (last, done) =>
                {
                    text = $"{last}: ";
                    done(fetched);
                },
                list => text += string.Join(' ', list),
                (kept, item) => ((string)kept!)[0] == ((string)item!)[0]
            );
            return text;
        }
    }

    /// <summary>Whenever the process dies, the file holds the last or the previous state.</summary>
    [LongFact]
    public void AKilledProcessLeavesAnIntactStore()
    {
        var random = new SeededRandom(1);
        for (var round = 0; round < 200; round++)
        {
            using var game = Process.Start(
                new ProcessStartInfo(Environment.ProcessPath!, $"-noColor -method *{nameof(WriteUntilKilled)}")
                {
                    RedirectStandardOutput = true,
                    Environment = { ["HEXMARCH_DATA"] = Machine.DataFolder, ["HEXMARCH_WRITES"] = "1" },
                }
            )!;
            var written = 0;
            var enough = random.Next(1, 40);
            while (written < enough && game.StandardOutput.ReadLine() is { } line)
            {
                if (line.StartsWith("written ", StringComparison.Ordinal))
                    written = StringTools.ToInt(line[8..]);
            }

            game.Kill();
            while (game.StandardOutput.ReadLine() is { } line)
            {
                if (line.StartsWith("written ", StringComparison.Ordinal))
                    written = StringTools.ToInt(line[8..]);
            }

            CacheTools.LoadData();
            Assert.True(written >= enough, "the game did not write");
            Assert.InRange(CacheTools.GetVal("count", 0, player: false), written, written + 1);
        }
    }

    [Fact]
    public void WriteUntilKilled()
    {
        Assert.SkipUnless(
            Environment.GetEnvironmentVariable("HEXMARCH_WRITES") == "1",
            "runs as the game that is killed"
        );
        Machine.DataFolder = Environment.GetEnvironmentVariable("HEXMARCH_DATA")!;
        CacheTools.SetVal("much", new string('x', 300_000), player: false);
        using var console = new StreamWriter(Console.OpenStandardOutput()) { AutoFlush = true };
        for (var count = 1; ; count++)
        {
            CacheTools.SetVal("count", count, player: false);
            console.WriteLine($"written {count}");
        }
    }

    private static void Restart(string player)
    {
        CacheTools.LoadData();
        CacheTools.LoadPlayer(player);
    }
}
