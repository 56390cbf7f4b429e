namespace Game;

using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Ranks the sides of a match and writes each side's result and statistics.</summary>
public static class MatchSettlementHelper
{
    private const int AliveScore = 10000;
    private const int TargetScore = 10000;
    private const int BuildingScore = 1000;

    /// <param name="Rank">0 for the winner. Equal scores share a rank, and so do partners, whose scores count together.</param>
    private readonly record struct Place(Json Seat, GamePlayer Player, int Score, int Rank);

    /// <summary>Writes the final ranking into the map's data. The first rank wins.</summary>
    public static void BuildSettlement(
        Json data,
        Json playerList,
        GameLogicModule logic,
        RankRule rankRule,
        int runtime
    )
    {
        WriteHeader(data, rankRule, runtime);
        foreach (var place in Rank(playerList, logic, rankRule))
        {
            var (seat, player, _, rank) = place;
            if (!seat["isUser"].Flag)
                seat["user"] = DescribeUnseated(player).With("id", player.userId);
            player.status = rank == 0 ? GamePlayer.Status.Success : GamePlayer.Status.Fail;
            player.sort = rank;
            seat["detail"] = Detail(place, logic, isFinal: true);
        }
    }

    /// <summary>Returns the current ranking in a copy of the map's data. No status changes.</summary>
    public static Json BuildReport(Json data, GameLogicModule logic, RankRule rankRule, int runtime)
    {
        var report = data.Copy();
        WriteHeader(report, rankRule, runtime);
        foreach (var place in Rank(report["playerList"], logic, rankRule))
        {
            var (seat, player, _, _) = place;
            if (!seat["isUser"].Flag)
                seat["user"] = DescribeUnseated(player).With("id", player.id);
            seat["detail"] = Detail(place, logic, isFinal: false);
        }
        return report;
    }

    /// <summary>How a settlement says that a side has ended.</summary>
    public static SideResult ResultOf(Json seat) => (SideResult)seat["detail"]["result"].Int;

    /// <summary>Who played a seat that has no user: a computer, or a player who has left and keeps his looks.</summary>
    public static Json DescribeUnseated(GamePlayer player)
    {
        var user = Json.Object().With("name", player.name);
        if (!player.IsUser())
            return user;
        return user.With("hasLeft", true)
            .With("avatar", player.avatar)
            .With("title", player.title)
            .With("characterId", player.account.characterId);
    }

    /// <summary>The sum of a side's garrisons.</summary>
    public static int GetTroopCount(GamePlayer player) => player.buildList.Sum(build => build.BattleProp.Health);

    private static void WriteHeader(Json data, RankRule rankRule, int runtime) =>
        data.With("gameTime", runtime).With("rankRule", rankRule.ToString());

    private static List<Place> Rank(Json playerList, GameLogicModule logic, RankRule rankRule)
    {
        var sides = new List<(Json Seat, GamePlayer Player)>();
        foreach (var seat in playerList)
        {
            if (logic.GetPlayer(seat["identity"].Int) is { } player)
                sides.Add((seat, player));
        }

        var endTimes = sides
            .Where(side => !side.Player.live)
            .Select(side => side.Player.endTime)
            .Distinct()
            .Order()
            .ToList();
        var hasWinner = rankRule is RankRule.TargetCapture or RankRule.Score || sides.Exists(side => side.Player.live);
        var scores = sides
            .Select(side => side.Player)
            .GroupBy(player => player.Party)
            .ToDictionary(party => party.Key, party => ScoreOf([.. party]));
        return
        [
            .. sides
                .Select(side => new Place(side.Seat, side.Player, ScoreOf([side.Player]), RankOf(side.Player)))
                .OrderBy(place => place.Rank),
        ];

        int RankOf(GamePlayer player)
        {
            var own = scores[player.Party];
            var better = scores.Values.Count(other => other > own);
            // Who fall together leave no winner: they share the last of their places.
            return hasWinner ? better : better + scores.Values.Count(other => other == own) - 1;
        }

        int ScoreOf(List<GamePlayer> party) => Score(party, endTimes, logic, rankRule);
    }

    /// <param name="party">Partners count together, so that the side that the clock's "5 to 6 in buildings" names has won.</param>
    /// <param name="endTimes">The elimination times, ascending. Who lasted longer ranks higher, but below all who still
    /// stand.</param>
    private static int Score(List<GamePlayer> party, List<int> endTimes, GameLogicModule logic, RankRule rankRule)
    {
        var hasFallen = !party.Exists(player => player.live);
        if (hasFallen && rankRule is (RankRule.Elimination or RankRule.BuildCount))
            return party.Max(player => endTimes.IndexOf(player.endTime));
        var buildings = party.Sum(player => player.GetBuild());
        return rankRule switch
        {
            RankRule.Elimination => AliveScore + buildings,
            RankRule.BuildCount => BuildingScore * buildings + (Holds(party, logic.keyBuild) ? 1 : 0),
            RankRule.TargetCapture => buildings + (Holds(party, logic.TargetBuild) ? TargetScore : 0),
            RankRule.Score => party.Sum(player => player.score),
            _ => 0,
        };
    }

    private static bool Holds(List<GamePlayer> party, GameBuild? build) =>
        build is not null && party.Exists(player => player.buildList.Contains(build));

    private static Json Detail(Place place, GameLogicModule logic, bool isFinal)
    {
        var (_, player, score, rank) = place;
        var tags = new List<Json>();
        if (player.firstCapture)
            tags.Add("FIRST_CAPTURE");
        if (player.id == logic.firstTargetCapturerId)
            tags.Add("FIRST_KEY");
        if (player.id == logic.firstKillerId)
            tags.Add("FIRST_KILL");

        var detail = Json.Object()
            .With("rank", rank + 1)
            .With("result", (int)(rank == 0 ? SideResult.Won : SideResult.Lost))
            .With("die", !player.live)
            .With("dieTime", player.endTime)
            .With("buildCount", player.GetBuild())
            .With("totalCaptured", player.totalBuildCaptured)
            .With("totalLost", player.totalBuildLost)
            .With("totalKills", player.totalKills)
            .With("totalAttacks", player.totalAttacks)
            .With("totalDefends", player.totalDefends)
            .With("maxBuildCount", player.maxBuildCount)
            .With("troopCount", GetTroopCount(player))
            .With("talentList", player.GetCardListToJSON())
            .With("rankScore", score);
        if (isFinal)
            detail.With("totalBattleWins", player.totalBattleWins);
        var rankTrophies = rank switch
        {
            0 => 10,
            1 => 5,
            _ => -5,
        };
        return detail
            .With("bonusTags", Json.List(tags))
            .With("bonusScore", tags.Count)
            .With("trophy", tags.Count + rankTrophies);
    }
}
