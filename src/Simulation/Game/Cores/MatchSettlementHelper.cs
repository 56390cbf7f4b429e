namespace Game;

using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Ranks the sides of a match and writes down how each has fared.</summary>
public static class MatchSettlementHelper
{
    private const int Alive = 10000;
    private const int HoldsTarget = 10000;
    private const int Building = 1000;

    private readonly record struct Place(Json Seat, GamePlayer Player, int Score);

    /// <summary>The final ranking, in the map's own data: equal scores share a rank, and the first rank wins.</summary>
    public static void BuildSettlement(
        Json data,
        Json playerList,
        GameLogicModule logic,
        RankRule rankRule,
        int runtime
    )
    {
        Head(data, rankRule, runtime);
        var places = Rank(playerList, logic, rankRule);
        foreach (var place in places)
        {
            var (seat, player, score) = place;
            var rank = places.FindIndex(other => other.Score == score);
            if (!seat["isUser"].Flag)
                seat["user"] = Json.Object().With("id", player.userId).With("name", player.name);
            player.status = rank == 0 ? GamePlayer.Status.Success : GamePlayer.Status.Fail;
            player.sort = rank;
            seat["detail"] = Detail(place, rank, logic, isFinal: true);
        }
    }

    /// <summary>
    /// The ranking as it stands, apart from the map's data: everybody has a rank of his own, and nobody's status
    /// changes.
    /// </summary>
    public static Json BuildReport(Json data, GameLogicModule logic, RankRule rankRule, int runtime)
    {
        var report = data.Copy();
        Head(report, rankRule, runtime);
        var places = Rank(report["playerList"], logic, rankRule);
        for (var rank = 0; rank < places.Count; rank++)
        {
            var (seat, player, _) = places[rank];
            if (!seat["isUser"].Flag)
                seat["user"] = Json.Object().With("id", player.id).With("name", player.name);
            seat["detail"] = Detail(places[rank], rank, logic, isFinal: false);
        }
        return report;
    }

    /// <summary>The garrisons of all its buildings.</summary>
    public static int GetTroopCount(GamePlayer player) => player.buildList.Sum(build => build.BattleProp.Health);

    private static void Head(Json data, RankRule rankRule, int runtime) =>
        data.With("gameTime", runtime).With("rankRule", rankRule.ToString());

    private static List<Place> Rank(Json playerList, GameLogicModule logic, RankRule rankRule)
    {
        var places = new List<Place>();
        foreach (var seat in playerList)
        {
            if (logic.GetPlayer(seat["identity"].Int) is { } player)
                places.Add(new(seat, player, 0));
        }

        var ends = places
            .Where(place => !place.Player.live)
            .Select(place => place.Player.endTime)
            .Distinct()
            .Order()
            .ToList();
        return
        [
            .. places
                .Select(place => place with { Score = Score(place.Player, ends, logic, rankRule) })
                .OrderByDescending(place => place.Score),
        ];
    }

    /// <param name="ends">When sides were beaten, the first first: whoever lasted longer ranks higher, but below all
    /// who live.</param>
    private static int Score(GamePlayer player, List<int> ends, GameLogicModule logic, RankRule rankRule) =>
        rankRule switch
        {
            RankRule.Elimination => player.live ? Alive + player.GetBuild() : ends.IndexOf(player.endTime),
            RankRule.BuildCount => Building * player.GetBuild() + (Holds(player, logic.keyBuild) ? 1 : 0),
            RankRule.TargetCapture => player.GetBuild() + (Holds(player, logic.TargetBuild) ? HoldsTarget : 0),
            RankRule.Score => player.score,
            _ => 0,
        };

    private static bool Holds(GamePlayer player, GameBuild? build) =>
        build is not null && player.buildList.Contains(build);

    private static Json Detail(Place place, int rank, GameLogicModule logic, bool isFinal)
    {
        var player = place.Player;
        var tags = new List<Json>();
        if (player.firstCapture)
            tags.Add("FIRST_CAPTURE");
        if (player.id == logic.firstTargetCapturerId)
            tags.Add("FIRST_KEY");
        if (player.id == logic.firstKillerId)
            tags.Add("FIRST_KILL");

        var detail = Json.Object()
            .With("rank", rank + 1)
            .With("result", rank == 0 ? 1 : 2)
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
            .With("rankScore", place.Score);
        if (isFinal)
            detail.With("totalBattleWins", player.totalBattleWins);
        return detail
            .With("bonusTags", Json.List(tags))
            .With("bonusScore", tags.Count)
            .With(
                "trophy",
                tags.Count
                    + rank switch
                    {
                        0 => 10,
                        1 => 5,
                        _ => -5,
                    }
            );
    }
}
