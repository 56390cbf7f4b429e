namespace Hexmarch.Tests.Progress;

using Hexmarch.Engine.Documents;
using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

public class RankTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void TheServersBoardsAreNarrowedByModeAndCommander(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        var boards = servers.Server.Leaderboards;
        var player = servers.StartWithAccount(game, "Rowan");
        boards.Add("trophy_total", player, 412);
        boards.Add("trophy_map_1", player, 301);
        boards.Add("trophy_map_1_char_4", player, 77);
        boards.Add("trophy_char_1", player, 335);
        foreach (var (index, name) in "Isolde Tamsin Godfrey Wren Osric".Split(' ').Index())
        {
            var rival = servers.Server.Accounts.SignInGuest(name);
            servers.Server.Accounts.SetPreference(rival, "nickName", name);
            servers.Server.Accounts.SetPreference(rival, "title", index % 3);
            servers.Server.Accounts.SetPreference(rival, "avatar", $"adult_{index + 1}");
            boards.Add("trophy_total", rival, 700 - 90 * index);
        }
        SkipHints();
        game.JumpTo("Main");

        game.Click("RANK_TITLE");
        game.Expect("Isolde");
        game.RunUntil(() => OwnRows().SequenceEqual(["5 Rowan 412", "5 Rowan 412"]), "the player's two rows");
        Assert.Equal(5, CountFaces());
        game.Look("ranks");
        game.Click("MAP_MATCH_1");
        game.Expect("301");
        game.ClickAll("RANK_CHARACTER", NameOf("character", "druid"));
        game.Expect("77");
        game.Click(NameOf("character", "merchant"));
        game.Expect("RANK_EMPTY");
        game.Look("ranks-empty");
        game.Click(NameOf("character", "merchant"));
        game.Expect("301");

        game.ClickAll("back", "main-character");
        game.Expect("335");
    }

    [Fact]
    public void ABoardIsAskedForUntilItHasArrived()
    {
        using var game = InMenu();
        List<string> asked = [];

        OpenAndClose();
        OpenAndClose();
        MenuView.GetRankPage()!.UpdateRankData("trophy_map_3", Board("Other", "Third"), 0, 0);
        MenuView.GetRankPage()!.UpdateRankData("trophy_total", Board("Ann"), 0, 0);
        MenuView.ShowRank(null, null);
        game.Expect("Ann");
        game.Click("MAP_MATCH_3");
        game.Expect("Other");
        Assert.Equal(2, CountFaces());
        game.Click("MAP_MATCH_1");
        game.Expect("加载中");
        MenuView.GetRankPage()!.ShowFailure();
        game.Expect("MENU_RANKS_OVERDUE");

        Assert.Equal(["trophy_total", "trophy_total", "trophy_map_1"], asked);

        void OpenAndClose()
        {
            MenuView.ShowRank(asked.Add, null);
            game.Click("back");
        }
    }

    /// <summary>Names are not unique: a stranger's place must not look like the player's own.</summary>
    [Theory]
    [InlineData("ann", 3, "3 Ann 98")]
    [InlineData("cleo", 0, null)]
    [InlineData("cleo", 57, "57 Ann 12")]
    public void ThePlayersRowIsKnownByItsAccount(string account, int rank, string? own)
    {
        using var game = InMenu(prepare: () => Profile.SetUserName("Ann"));
        Kiv.Ashwyrm.Auth.UserId = account;
        MenuView.ShowRank(null, null);

        MenuView.GetRankPage()!.UpdateRankData("trophy_total", Board("Ann", "Bob", "Ann"), rank, 12);
        game.Settle();

        Assert.Equal(own is null ? [] : [own], OwnRows().Distinct());
        Assert.Equal(2 * 7, game.Texts.Count(text => text == "--"));
    }

    /// <summary>Of the players "eve", "bob" and "ann", whatever they call themselves.</summary>
    private static Json Board(params string[] names) =>
        Json.List(
            names.Select(
                (name, index) =>
                    Json.Object()
                        .With("userId", new[] { "eve", "bob", "ann" }[index])
                        .With("nickName", name)
                        .With("score", 100 - index)
            )
        );

    private static int CountFaces() =>
        project
            .core.view.DialogView.GetActiveRoot()!
            .FindAll<project.core.view.IconView>()
            .Where(icon => icon.HasClass("rank-avatar"))
            .Select(icon => icon.Style.BackgroundImage)
            .OfType<object>()
            .Distinct()
            .Count();

    /// <summary>What the highlighted rows say: the one in the list, and the one below it.</summary>
    private static IEnumerable<string> OwnRows() =>
        MenuView
            .GetRankPage()!
            .FindAll<Element>()
            .Where(row => row.HasClass("rank-item--self"))
            .Select(row => string.Join(' ', row.FindAll<Label>().Select(label => label.Text)));
}
