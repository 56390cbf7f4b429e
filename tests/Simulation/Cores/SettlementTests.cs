/*
 * Checks how a finished match is ranked and who wins it. The first two tests set up sides and
 * buildings by hand, pass them to MatchSettlementHelper and read the ranks from the seats. The
 * other tests run a simulated match on Anna's Device, then read its settlement or the events it
 * heard. Only Anna has a device there, so what the others do is added to her frames under their
 * identity, which is the seat index plus one. An action shows its outcome only after further
 * frames have run.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Game.Basics;
using global::Game.Defines;

public class SettlementTests
{
    /// <summary>
    /// In "4 4* 5" the first two sides tie on buildings, and the key building lifts the second
    /// above the first but not above the 5. Under TargetCapture, "4 1* 5" puts the holder first
    /// with a single building. Fallen sides rank below a live one, and a later fall beats an
    /// earlier one. With no side live, rank 1 is not given: three falls at 90s share 3, and "50s
    /// 90s 90s" gives 3 2 2.
    /// </summary>
    [Theory]
    // Given: the results of three sides. Expected: their ranks and trophies. Ties share a rank.
    [InlineData(RankRule.Score, "30 30 10", "1:10 1:10 3:-5")]
    [InlineData(RankRule.Score, "20 30 20", "2:5 1:10 2:5")]
    // Building counts; a star marks the owner of the key or target building
    [InlineData(RankRule.BuildCount, "4 4* 5", "3:-5 2:5 1:10")]
    [InlineData(RankRule.BuildCount, "50s 2 90s", "3:-5 1:10 2:5")]
    [InlineData(RankRule.TargetCapture, "4 1* 5", "3:-5 1:10 2:5")]
    // Or the time of elimination, in seconds
    [InlineData(RankRule.Elimination, "50s 2 90s", "3:-5 1:10 2:5")]
    [InlineData(RankRule.Elimination, "90s 2 90s", "2:5 1:10 2:5")]
    [InlineData(RankRule.Elimination, "90s 90s 90s", "3:-5 3:-5 3:-5")]
    [InlineData(RankRule.BuildCount, "50s 90s 90s", "3:-5 2:5 2:5")]
    public void SidesAreRankedByTheRuleOfTheMap(RankRule rule, string reached, string expected)
    {
        // The key building and the target share one position, so the same star serves both
        // BuildCount and TargetCapture.
        var match = new Match(map: map =>
        {
            map.KeyBuild = "0,0";
            map.Target = "0,0";
        });
        // Only the first seat has a user, which lets the end of the test check that the second
        // gets one. The loop below sets up no side for identity 7, and its rank is not compared.
        var data = Json.Parse(
            """{"playerList":[{"identity":1,"isUser":true,"user":{"id":"anna"}},{"identity":2},{"identity":3},{"identity":7}]}"""
        );
        foreach (var (i, value) in reached.Split(' ').Index())
        {
            var side = match.Side(i + 1);
            var number = int.Parse(value.TrimEnd('*', 's'));
            if (value.EndsWith('s'))
            {
                // A fallen side gets no buildings, only its time of elimination in milliseconds:
                // "50s" becomes 50000.
                side.live = false;
                side.endTime = number * 1000;
            }
            else if (rule == RankRule.Score)
            {
                side.score = number;
            }
            else
            {
                // Each side builds in a line of its own, so no two buildings meet. A star moves
                // only the first one to 0,0: "4*" for side 2 gives 0,0 and then 1,2 2,2 3,2.
                for (var build = 0; build < number; build++)
                    match.Build(build, value.EndsWith('*') && build == 0 ? 0 : i + 1, "house", side);
            }
        }
        match.Logic.Ready();

        string Ranks(Json result) =>
            string.Join(
                ' ',
                result["playerList"].Take(3).Select(seat => $"{seat["detail"]["rank"]}:{seat["detail"]["trophy"]}")
            );
        // The report comes first because it returns its ranks in a separate result, while
        // BuildSettlement writes into data itself. In the other order, rankRule would already be
        // there and the next check would fail.
        Assert.Equal(expected, Ranks(MatchSettlementHelper.BuildReport(data, match.Logic, rule, 5000)));
        Assert.False(data.Has("rankRule"));
        MatchSettlementHelper.BuildSettlement(data, data["playerList"], match.Logic, rule, 5000);
        Assert.Equal(expected, Ranks(data));
        // Anna keeps her own id, and the seat without a user gets its identity as text, "2".
        Assert.Equal(
            (5000, $"{rule}", "anna", "2"),
            (
                data["gameTime"].Int,
                data["rankRule"].Text,
                data["playerList"][0]["user"]["id"].Text,
                data["playerList"][1]["user"]["id"].Text
            )
        );
        // Status is compared with sort, which counts from 0, and not with rank, so the check also
        // holds when no side has rank 1.
        Assert.All(
            match.Logic.PlayerList,
            side => Assert.Equal(side.sort == 0 ? GamePlayer.Status.Success : GamePlayer.Status.Fail, side.status)
        );
    }

    /// <summary>As the clock and the report count them: "5 to 6 in buildings".</summary>
    [Theory]
    // Given: the buildings of two partners and of two others, 0 for who has fallen
    [InlineData("4 1 3 3", "2 2 1 1")]
    [InlineData("1 5 3 2", "1 1 2 2")]
    [InlineData("0 7 3 3", "1 1 2 2")]
    [InlineData("2 4 3 3", "1 1 1 1")]
    public void WhenTimeIsUpTheBuildingsOfATeamCountTogether(string buildings, string ranks)
    {
        // The sums decide: "4 1 3 3" is 5 against 6, so the second team wins although the first
        // has the largest single side. In "0 7 3 3" the fallen partner shares rank 1 with the 7,
        // and 6 against 6 gives everyone rank 1.
        var match = new Match();
        foreach (var (i, count) in buildings.Split(' ').Select(int.Parse).Index())
        {
            // Integer division pairs the sides: indexes 0 and 1 form group 1, indexes 2 and 3 form
            // group 2.
            var side = match.Side(i + 1, group: i / 2 + 1);
            side.live = count > 0;
            for (var build = 0; build < count; build++)
                match.Build(build, i, "house", side);
        }

        // Both rules must give the same ranks, so under Elimination too the buildings decide
        // between teams that are still live.
        foreach (var rule in new[] { RankRule.Elimination, RankRule.BuildCount })
        {
            // The seats are parsed anew for each rule because the settlement writes its details
            // into them.
            var seats = Json.Parse("""[{"identity":1},{"identity":2},{"identity":3},{"identity":4}]""");
            MatchSettlementHelper.BuildSettlement(Json.Object(), seats, match.Logic, rule, 5000);
            Assert.Equal(ranks, string.Join(' ', seats.Select(seat => seat["detail"]["rank"])));
        }
    }

    [Fact]
    public void ATeamPlaysOnWithoutTheMasterAndEndsWithItsLastMember()
    {
        var map = Device.Map<MatchMap>(["anna", "ben", "carl", "dora"]);
        map.EndType = "time";
        map.MapConfig = new() { TeamMode = true };
        foreach (var (i, seat) in map.PlayerList.Index())
            seat["data"]["group"] = i / 2 + 1;
        var anna = new Device("anna", map).Run(5);

        // Anna's fall alone must not settle the match, as Ben still plays for group 1.
        anna.Do(GameAction.GiveUp);
        anna.Run(5);
        Assert.Equal((1, null), (anna.Heard.Count(line => line == "die"), anna.Settlement));
        anna.Frames.AddAction(new PlayerAction(2, GameAction.GiveUp, null).ToObject());
        anna.Run(5);
        // Both members of the fallen team share rank 2, although Anna fell earlier than Ben.
        Assert.Equal([2, 2, 1, 1], anna.Settlement!["playerList"].Select(seat => seat["detail"]["rank"].Int));
        Assert.StartsWith("end Fail", anna.Heard[^1]);
    }

    [Fact]
    public void OnlyComputersFightOnOnceEveryPersonIsOutWhereverTheySit()
    {
        // The computers sit in seats 2 and 4, so Ben has identity 3. A check that looked only at
        // the first seats would miss him.
        var map = Device.Map<RoomMap>(["anna", "", "ben", ""], category: "battle");
        var anna = new Device("anna", map, core => core.SetRoomMode(master: true, online: false, room: true, 0));
        anna.Run(5).Do(GameAction.GiveUp);
        anna.Run(2);
        Assert.DoesNotContain("all die", anna.Heard);
        anna.Frames.AddAction(new PlayerAction(3, GameAction.GiveUp, null).ToObject());
        anna.Run(2);
        // The event must come exactly once, and only after the last person is out.
        Assert.Single(anna.Heard, line => line == "all die");
    }

    /// <summary>
    /// Group 0 means no team, so there each side is the enemy of the others: with Ben and Carl
    /// beaten, Dora alone is left and wins. In "1 2 2 2" Dora is beaten but still gets 1, because
    /// her team wins.
    /// </summary>
    [Theory]
    // Given: the teams of the host Anna and of three others; who is beaten. Expected: 0 undecided, 1 won, 2 lost.
    [InlineData("0 0 0 0", "ben carl", "2 2 2 1")]
    [InlineData("0 0 0 0", "carl", "2 0 2 0")]
    // Ben does not win together with the enemies of his team, and does not lose to them either.
    [InlineData("1 1 2 2", "", "2 0 0 0")]
    [InlineData("1 1 2 2", "ben", "2 2 1 1")]
    [InlineData("1 2 2 2", "dora", "2 1 1 1")]
    public void ABattleThatItsHostLeavesIsWonOnlyWhenNoEnemiesAreLeft(string teams, string beaten, string expected)
    {
        string[] names = ["anna", "ben", "carl", "dora"];
        var map = Device.Map<RoomMap>(names, category: "battle");
        map.PlayerList[0]["isMaster"] = true;
        foreach (var (seat, team) in map.PlayerList.Zip(teams.Split(' ')))
            seat["data"]["group"] = int.Parse(team);
        var device = new Device("anna", map, core => core.SetRoomMode(master: true, online: false, room: true, 0)).Run(
            5
        );
        // Without RemoveEmptyEntries, an empty list would yield one empty name, whose index of -1
        // would become an action for player 0.
        foreach (var name in beaten.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            device.Frames.AddAction(new PlayerAction(names.IndexOf(name) + 1, GameAction.GiveUp, null).ToObject());
        // The defeats have to be played out before the host leaves, since the result depends on
        // who is left at that moment.
        device.Run(5);

        device.Core.EndWithoutMaster();
        device.Run(1);

        var seats = device.Settlement!["playerList"];
        Assert.Equal(expected, string.Join(' ', seats.Select(seat => seat["detail"]["result"].Int)));
        Assert.Equal("anna", device.Settlement["leaver"].Text);
    }
}
