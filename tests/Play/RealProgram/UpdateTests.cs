namespace Hexmarch.Tests.RealProgram;

using Kiv;

public sealed class UpdateTests
{
    /// <summary>Only Windows can read what it has encrypted for its user. Wine goes by the user's name.</summary>
    [LongFact]
    public void TheWindowsProgramOpensTheAccountOfAFormerVersion()
    {
        Assert.SkipUnless(Environment.UserName == "root", "the folder was written by root");
        using var servers = new TestServers();
        servers.Server.Database.Execute(FormerFolder.Accounts);
        using var folder = new DataFolder();
        FormerFolder.Use("windows", servers.Address);
        // The news of an update would cover the title.
        CacheTools.SetVal("changelog_viewed_version", GameCenter.GetVersion(), player: false);
        var settings = Json.Object().With("gameLink", servers.Address).With("protocol", "ws");
        File.WriteAllText(folder.At("data/settings.json"), $"{settings}");

        using var game = GameProcess.OnWindows(folder.At("data"));
        // Yesterday's tasks still bring their reward.
        game.Click("Play as Ada", next: "BTN_CONFIRM");
        game.Click("BTN_CONFIRM", next: "MENU_BATTLE");
        Assert.Contains("Ada", game.Texts);
        // Wine lacks this cipher, which the link to the game server takes.
        Errors.Allow("DES failed");
    }
}
