/*
 * Follows a player's code through the game's own login calls and a running server. Ashwyrm.Guest
 * makes an account, KnownPlayers lists it on this computer together with its code, and LogInWith
 * opens it again by that code. The list lies in the data folder and the key to its secrets
 * outside, so BeAt moves both to play another computer. The later tests start from the files of a
 * former version, which FormerFolder lays out: FindFormer takes them over, and NameFormer then
 * completes the entries with the server's help.
 */
namespace Hexmarch.Tests;

using Hexmarch.Backend;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>An account is found again, whatever is lost, by the code that its player and this computer have.</summary>
public sealed class PlayerCodeTests : BackendTest
{
    /// <summary>
    /// The list has the latest login first, so this changes with each login of another player. A
    /// test that needs a former value has to keep it in a variable, and an empty list makes this
    /// throw.
    /// </summary>
    private static KnownPlayer Last => KnownPlayers.Listed[0];

    /// <summary>
    /// Case, blanks, full-width characters and the text around a code do not matter. Letters that
    /// look like digits are read as those, and U as V: OILU becomes 011V. With 11 or 13 characters
    /// there is no code, and Read gives back what was typed.
    /// </summary>
    [Theory]
    [InlineData("K7QM-2XWD-9TFA", "K7QM-2XWD-9TFA")]
    [InlineData(" k7qm2xwd 9tfa\n", "K7QM-2XWD-9TFA")]
    [InlineData("Ｋ７ＱＭ－２ＸＷＤ－９ＴＦＡ", "K7QM-2XWD-9TFA")]
    [InlineData("Ada's code: K7QM-2XWD-9TFA.", "K7QM-2XWD-9TFA")]
    [InlineData("OIL0-OIL0-OILU", "0110-0110-011V")]
    [InlineData("K7QM-2XWD-9TF", null)]
    [InlineData("K7QM-2XWD-9TFAB", null)]
    public void ACodeIsReadHoweverItIsTyped(string typed, string? code)
    {
        Assert.Equal(code is not null, PlayerCode.IsCode(typed));
        Assert.Equal(code ?? typed, PlayerCode.Read(typed));
    }

    [Fact]
    public void TheCodeOpensTheAccountOnAnyComputerAlsoAfterLoggingOutThere()
    {
        var ada = NewPlayer();
        var code = Last.Code;
        Assert.Matches("^([0-9A-Z]{4}-){2}[0-9A-Z]{4}$", code);

        foreach (var computer in (string[])["second", "third"])
        {
            BeAt(computer);
            Assert.Empty(KnownPlayers.Listed);
            Assert.Equal(ada, LogInWith(code.ToLowerInvariant().Replace("-", "")));
            Auth.Logout();
            // Logging out leaves the entry and its code in the list, so the player gets in again
            // without typing it.
            Assert.Equal(ada, LogInWith(Last.Code));
            Assert.Equal(code, Last.Code);
        }
        // The account logs in every day, for years.
        for (var day = 0; day < 30; day++)
            LogInWith(code);
        // Back at the first computer, whose stored code must have survived all the logins made
        // elsewhere.
        BeAt("data");
        Assert.Equal(ada, LogInWith(Last.Code));
    }

    [Fact]
    public void ANewCodeEndsTheFormerOnesOnceThisComputerHasIt()
    {
        var ada = NewPlayer();
        var former = Last.Code;
        // A login that someone else may hold for the same account. The new code has to end it as
        // well.
        var stranger = Server.Tokens.Issue(TokenKind.Login, ada);

        // The answer gets lost, with all that the game tries again.
        for (var attempt = 0; attempt < 3; attempt++)
            LoseNextAnswer();
        Assert.NotEqual("", Answer<Json, string>(Auth.GetLoginCode).Detail);
        // This computer has not received a new code, so the former one must go on working, or the
        // player would be locked out.
        Assert.Equal(ada, LogInWith(former));

        var renewed = Fetch(Auth.GetLoginCode)["code"].Text;
        Assert.Equal(renewed, Last.Code);
        Assert.Equal("CODE_ERROR", Login((success, fail) => Ashwyrm.Code(former, success, fail)).Error);
        Assert.Null(Server.Accounts.FindByToken(TokenKind.Login, stranger));
        // The new code ends other logins but not the session that asked for it.
        Assert.Equal(ada, Server.Accounts.FindByToken(TokenKind.Login, Auth.SessionToken)?.Id);
        Assert.Equal(ada, LogInWith(renewed));

        // The operator lets in whoever has lost everything.
        var given = Server.Accounts.IssueCode(Server.Accounts.Find(ada)!);
        // A code from the operator ends nothing by being issued. Only the login with it, further
        // down, makes the renewed code invalid.
        Assert.Equal(ada, LogInWith(renewed));
        BeAt("new computer");
        Assert.Equal(ada, LogInWith(given));
        Assert.Equal("CODE_ERROR", Login((success, fail) => Ashwyrm.Code(renewed, success, fail)).Error);
        Errors.Expect("failed");
    }

    [Fact]
    public void ANewPlayerWhoseAnswerIsLostGetsTheSameAccountNextTime()
    {
        for (var attempt = 0; attempt < 3; attempt++)
            LoseNextAnswer();
        Assert.Equal("TIME_OUT", Login(Ashwyrm.Guest).Error);
        var ada = NewPlayer();
        // The repeated attempt has found the account whose answer was lost. A second guest here
        // would mean one that nobody can open.
        Assert.Equal(1, Server.Database.Number($"SELECT COUNT(*) FROM accounts WHERE platform = 'guest'"));

        // Once the answer has arrived, the next guest is a new player again.
        Assert.NotEqual(ada, NewPlayer());
        Errors.Expect("failed");
    }

    [Fact]
    public void WithAFullDiskNobodyGetsAnAccountThatIsLostAtOnce()
    {
        // A plain file takes the place of the folder, so nothing can be written below it.
        Machine.DataFolder = Folder.At("full");
        File.WriteAllText(Machine.DataFolder, "like a full disk, it takes no file");
        Assert.Equal(Ashwyrm.DiskFull, Login(Ashwyrm.Guest).Error);
        // No account may stay behind on the server, since its code could not be kept here.
        Assert.Equal(0, Server.Database.Number($"SELECT COUNT(*) FROM accounts WHERE platform = 'guest'"));
        Errors.Expect("could not be saved");
    }

    [Fact]
    public void AServerHearsOnlyTheCodesOfItsPlayersAndTheOldAddressKeepsItsLogin()
    {
        var ada = NewPlayer();
        var home = Server.Address;
        var code = Last.Code;
        // A second server with a folder of its own, which knows neither Ada nor her code.
        using (var friends = DevelopmentServer.Start(new(Folder.At("friends"))))
        {
            ServerAddress.Use(friends.Address);
            // Another address leaves the entry in the list with its own server, but nobody counts
            // as logged in there.
            Assert.Equal(home, Last.Server);
            Assert.Null(KnownPlayers.LoggedIn);
            // The player has said by mistake that this is the same server.
            Assert.Equal("CODE_ERROR", Login((success, fail) => Ashwyrm.Code(code, success, fail)).Error);
            var atFriends = NewPlayer();
            // The refused code has cost Ada nothing: her entry still stands, behind the new one,
            // with the address of her home server.
            Assert.Equal(
                [(atFriends, friends.Address), (ada, home)],
                KnownPlayers.Listed.Select(p => (p.Id, p.Server))
            );
        }

        // Another name for the same server. The login moves Ada's entry to the new address and
        // does not add a second one.
        ServerAddress.Use(home.Replace("127.0.0.1", "localhost"));
        Assert.Equal(ada, LogInWith(code));
        Assert.Equal((ada, KnownPlayers.Address), (Last.Id, Last.Server));
        Assert.DoesNotContain(KnownPlayers.Listed, player => player.Server == home);
    }

    [Fact]
    public void TheListOfPlayersIsKeptFromEachOther()
    {
        var ada = NewPlayer();
        var ben = NewPlayer();
        Assert.Equal([ben, ada], KnownPlayers.Listed.Select(player => player.Id));
        // IsFirst belongs to the first player on this computer, not to the first in the list,
        // which is the latest.
        Assert.Equal([false, true], KnownPlayers.Listed.Select(player => player.IsFirst));
        Assert.NotEqual(KnownPlayers.Listed[0].Store, KnownPlayers.Listed[1].Store);

        // Kept now, because after TakeOff the first entry is Ada's.
        var store = Last.Store;
        var code = Last.Code;
        KnownPlayers.TakeOff(Last);
        Assert.Equal([ada], KnownPlayers.Listed.Select(player => player.Id));
        // Whoever is taken off the list must leave no readable code on the disk. The part of each
        // file name before the first hyphen is tried as the name of a secret.
        Assert.DoesNotContain(Folder.Files, file => SecretFile.Read(Path.GetFileName(file).Split('-')[0]) == code);
        LogInWith(code);
        // Ben gets his former store back, and with it what he had saved there.
        Assert.Equal((ben, store), (Last.Id, Last.Store));
    }

    /// <summary>A club's server may have the address of the one at home: that account goes on there.</summary>
    [Fact]
    public void WhoeverGoesOnWithANewAccountHasTheirThingsInBoth()
    {
        var atHome = NewPlayer();
        var former = Last;
        var atClub = NewPlayer();
        // The account at the club takes over from the one at home. Both entries then share one
        // Suffix and both count as first, whichever of them logs in.
        KnownPlayers.TakeOver(former);
        foreach (var player in (string[])[atHome, atClub])
        {
            Assert.Equal(player, LogInWith(KnownPlayers.Listed.Single(known => known.Id == player).Code));
            Assert.All(
                KnownPlayers.Listed,
                known => Assert.Equal((former.Suffix, true), (known.Suffix, known.IsFirst))
            );
        }
    }

    [Theory]
    [InlineData("one byte")]
    [InlineData("empty")]
    [InlineData("the key")]
    [InlineData("the key is gone")]
    [InlineData("the list is gone")]
    public void ADamagedFileCostsNoAccount(string damage)
    {
        var ada = NewPlayer();
        // The copy of the list is that of the last start.
        CacheTools.LoadData();
        var secret = Folder.Files.Single(file => file.EndsWith(".secret"));
        var whole = File.ReadAllBytes(secret);
        switch (damage)
        {
            case "one byte":
                // Flips the lowest bit of the last byte, so the file keeps its length and only its
                // content is wrong.
                File.WriteAllBytes(secret, [.. whole[..^1], (byte)(whole[^1] ^ 1)]);
                break;
            case "empty":
                File.WriteAllBytes(secret, []);
                break;
            case "the key":
                var key = File.ReadAllBytes(SecretFile.KeyFile);
                // The secret itself stays whole here, but the key no longer fits it.
                File.WriteAllBytes(SecretFile.KeyFile, [(byte)(key[0] ^ 1), .. key[1..]]);
                break;
            case "the key is gone":
                File.Delete(SecretFile.KeyFile);
                break;
            default:
                File.Delete(Folder.At("data/DataCache"));
                break;
        }
        // Reads the files again, as a start of the game does.
        CacheTools.LoadData();
        Assert.Equal(ada, LogInWith(Last.Code));
        // The second start shows that the login after the damage has left files that can be read.
        CacheTools.LoadData();
        Assert.Equal(ada, LogInWith(Last.Code));
        Errors.Allow("a secret is damaged");
        Errors.Allow("its copy is used");
    }

    /// <summary>On a stick or in a synchronised folder. The key lies outside.</summary>
    [Fact]
    public void TwoComputersWithOneDataFolderDoNotTakeTheAccountFromEachOther()
    {
        var ada = NewPlayer();
        var code = Last.Code;
        var home = SecretFile.KeyFile;
        SecretFile.KeyFile = Folder.At("another computer/key");
        // The shared folder still lists Ada, but without the home key her code can't be read and
        // comes back empty.
        Assert.Equal((ada, ""), (Last.Id, Last.Code));
        Assert.Equal(ada, LogInWith(code));
        Assert.Equal(code, Last.Code);

        SecretFile.KeyFile = home;
        // The login under the other key has not overwritten what the home key opens, so both
        // computers keep their code.
        Assert.Equal(ada, LogInWith(Last.Code));
    }

    /// <summary>It had a secret of its own, which opened its first account, and the token of its last login.</summary>
    [Theory]
    [InlineData("linux", true)]
    [InlineData("linux", false)]
    [InlineData("windows", true)]
    [InlineData("windows", false)]
    [InlineData("macos", false)]
    public void AComputerOfAFormerVersionGoesOverByItself(string system, bool isLoggedIn)
    {
        Server.Database.Execute(FormerFolder.Accounts);
        var ada = FormerFolder.Use(system, Server.Address, isLoggedIn);
        // Version 1.4.0 found nothing on Windows, and wrote that down.
        if (system == "windows")
            CacheTools.SetVal("players", "[]", player: false);

        // The first round takes the former files over, and the second shows that this is not done
        // twice: Ada is still the only entry.
        for (var start = 0; start < 2; start++)
        {
            KnownPlayers.FindFormer();
            Assert.Equal("Ada", Assert.Single(KnownPlayers.Listed).Name);
            // A player who had logged out is logged in only from the second round on, after LogIn
            // in the first.
            Assert.Equal(isLoggedIn || start > 0, KnownPlayers.LoggedIn is not null);
            Assert.Equal(ada, LogInWith(Last.Code));
            KnownPlayers.LogIn(ada);
            Await(KnownPlayers.NameFormer);
            Assert.True(PlayerCode.IsCode(Last.Code));
            // The store keeps the former suffix, so the player's old files are still found.
            Assert.Equal((ada, ada + FormerFolder.Suffix, true), (Last.Id, Last.Store, Last.IsFirst));
        }
        Assert.False(File.Exists(SecretFile.FormerKeyFile), "whoever gets a copy of the folder can read the codes");
    }

    [Fact]
    public void FormerLoginsThatAnotherProgramKeepsForItselfAreFoundLater()
    {
        FormerFolder.Use("linux", Server.Address);
        // Opens the files without sharing, so FindFormer can't read them. ToList is needed because
        // the query alone is lazy and would hold nothing.
        var held = Folder
            .Files.Where(file => file.EndsWith(".secret"))
            .Select(file => File.Open(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            .ToList();
        KnownPlayers.FindFormer();
        // Finding nobody now must not be noted as the final result, or the search below would not
        // find Ada either.
        Assert.Empty(KnownPlayers.Listed);
        held.ForEach(file => file.Dispose());
        KnownPlayers.FindFormer();
        Assert.Equal("Ada", Assert.Single(KnownPlayers.Listed).Name);
        Errors.Expect("searched for again");
    }

    /// <summary>Ben came with a code, and was the last. The first versions had one file for all servers.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void BothPlayersOfAFormerVersionAreFound(bool isVeryOld)
    {
        Server.Database.Execute(FormerFolder.Accounts);
        var ben = Server.Accounts.SignInGuest("Ben's computer").Id;
        var ada = FormerFolder.Use("linux", Server.Address);
        // The token of the last login now opens Ben's account, while the computer's own secret
        // still opens Ada's.
        Server.Database.Execute($"UPDATE tokens SET subject = {ben} WHERE subject = {ada}");
        var suffix = isVeryOld ? "" : FormerFolder.Suffix;
        if (isVeryOld)
            FormerFolder.Age();

        KnownPlayers.FindFormer();
        // At first only the last login is listed. The second player appears after NameFormer.
        Assert.Single(KnownPlayers.Listed);
        Assert.Equal(ben, LogInWith(KnownPlayers.LoggedIn!.Code));
        KnownPlayers.LogIn(ben);
        Await(KnownPlayers.NameFormer);

        Assert.EndsWith(Auth.SessionToken, Api.CookieHeader()["Cookie"]);
        Assert.Equal([ben, ada], KnownPlayers.Listed.Select(player => player.Id));
        Assert.Equal([ben + suffix, ada + suffix], KnownPlayers.Listed.Select(player => player.Store));
        Assert.Equal([false, true], KnownPlayers.Listed.Select(player => player.IsFirst));
        // Each login puts its player first and moves the other to index 1. So the same index means
        // Ada here and Ben two lines below.
        Assert.Equal(ada, LogInWith(KnownPlayers.Listed[1].Code));
        Assert.True(PlayerCode.IsCode(Last.Code));
        Assert.Equal(ben, LogInWith(KnownPlayers.Listed[1].Code));
    }

    /// <summary>The server had the wrong data meanwhile, or had forgotten the token.</summary>
    [Fact]
    public void AFormerLoginThatIsRefusedIsTriedAgain()
    {
        // The former accounts are not put into the database yet, so the server refuses every login
        // from this folder.
        var ada = FormerFolder.Use("linux", Server.Address);
        // She has never opened the workshop, nor chosen a picture.
        CacheTools.RemoveKey("localMapsAccount");
        CacheTools.RemoveKey(CacheKey.PLAYER_AVATAR);
        KnownPlayers.FindFormer();
        var former = Last;
        Assert.Equal(KnownPlayer.GuestAvatar, former.Avatar);
        foreach (var login in KnownPlayers.LoginsOf(former))
            Assert.Equal("AUTH_ERROR", Login((success, fail) => Ashwyrm.Token(login.Code, success, fail)).Error);
        var here = NewPlayer();
        KnownPlayers.TakeOver(former);
        KnownPlayers.Describe(former.Name, former.Avatar);
        Await(KnownPlayers.NameFormer);
        // The new account has taken the place of the former entry, and the next assertion shows
        // that it got a copy of the former player's cache.
        Assert.Equal(here, Assert.Single(KnownPlayers.Listed).Id);
        Assert.Equal(
            File.ReadAllBytes(Folder.At($"data/{ada}{FormerFolder.Suffix}PlayerCache")),
            File.ReadAllBytes(Folder.At($"data/{here}{FormerFolder.Suffix}PlayerCache"))
        );

        Server.Database.Execute(FormerFolder.Accounts);
        // The accounts are there again but no token is, so only the computer's own secret can
        // still open Ada's.
        Server.Database.Execute($"DELETE FROM tokens");
        // The former logins are still kept with the entry that took over. Leaving out the present
        // player's own gives the token first and the secret second.
        var logins = KnownPlayers.LoginsOf(Last).Where(player => player.Id != here).ToList();
        Assert.Equal("AUTH_ERROR", Login((success, fail) => Ashwyrm.Token(logins[0].Code, success, fail)).Error);
        Assert.Equal(ada, LogInWith(logins[1].Code));
        Assert.Equal([ada, here], KnownPlayers.Listed.Select(player => player.Id));
    }

    /// <summary>Version 1.4.0 found nobody on Windows, so she had begun anew there.</summary>
    [Fact]
    public void WhoeverHasBegunAnewAfterTheUpdateFindsTheFormerAccountToo()
    {
        Server.Database.Execute(FormerFolder.Accounts);
        var ada = FormerFolder.Use("windows", Server.Address);
        var since = NewPlayer();
        KnownPlayers.LogIn(since);

        KnownPlayers.FindFormer();
        // The search must not push out the player who is logged in. Ada only joins the list behind
        // her.
        Assert.Equal(since, KnownPlayers.LoggedIn?.Id);
        Await(KnownPlayers.NameFormer);
        Assert.Equal([since, ada], KnownPlayers.Listed.Select(player => player.Id));
    }

    /// <summary>The game may be updated before the club's server. That one opens accounts by their tokens.</summary>
    [Fact]
    public void AtAServerOfAFormerVersionTheLoginTokenIsKept()
    {
        // The scripted answer has a token but no code, so the token is kept in the code's place.
        Script(Reply("""{"status":200,"result":{"token":"its token","userId":"5","id":"5","nickName":"Ada"}}"""));
        Assert.Equal("5", NewPlayer());
        Assert.Equal("its token", Last.Code);
    }

    /// <summary>
    /// Begins as a guest and returns the id. Each call makes another account, unless the answer to
    /// the one before was lost.
    /// </summary>
    private string NewPlayer()
    {
        var (account, error) = Login(Ashwyrm.Guest);
        Assert.Equal("", error);
        return account["userId"].Text;
    }

    /// <summary>
    /// Plays another computer, with a data folder and a key of its own. LoadData comes last, as the
    /// list of the former computer would otherwise stay in memory.
    /// </summary>
    private void BeAt(string computer)
    {
        Machine.DataFolder = Folder.At(computer);
        SecretFile.KeyFile = Folder.At(computer + " elsewhere/key");
        // The computer called data is the one that the tests start at, and its key has a path
        // without the name in front.
        if (computer == "data")
            SecretFile.KeyFile = Folder.At("elsewhere/key");
        CacheTools.LoadData();
    }
}
