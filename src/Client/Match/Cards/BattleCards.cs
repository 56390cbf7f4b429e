namespace project.game.page;

using Game;
using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.view;

/// <summary>The players' cards of the ready sequence and of the report.</summary>
public static class BattleCards
{
    private const string UserAvatar = "adult_1",
        ComputerAvatar = "robot";

    /// <param name="player">an entry of the match's formatted player list</param>
    public static Element CreateCard(Json player)
    {
        var colour = new Colour(player["colorR"].Float, player["colorG"].Float, player["colorB"].Float);
        return Create(colour, player["isUser"].Flag, player, player["characterId"]);
    }

    /// <summary>The card of a match's report, with what the player did.</summary>
    /// <param name="seat">an entry of the settlement</param>
    /// <param name="hasTrophies">false against the computer, where none are given</param>
    public static Element CreateReportCard(Json seat, bool hasTrophies)
    {
        var detail = seat["detail"];
        var (card, extra) = CreateSeatCard(seat);
        var stats = extra.Append("report-match-stats");
        // The peak is noted only at a capture. A side that lost without one still had its capital.
        var mostBuildings = Math.Max(detail["maxBuildCount"].Int, detail["buildCount"].Int);
        AddStat(stats, "STAT_BUILD", Math.Max(mostBuildings, 1));
        AddStat(stats, "STAT_ATTACKS", detail["totalAttacks"].Int);
        AddStat(stats, "STAT_DEFENDS", detail["totalDefends"].Int);
        if (detail["bonusTags"].Count > 0)
        {
            var tags = extra.Append("report-match-tags");
            foreach (var tag in detail["bonusTags"])
                tags.Append(new GameLabel(tag.Text), "report-match-tag");
        }
        if (hasTrophies)
            AddTrophies(extra, detail["trophy"].Int, detail["bonusScore"].Int);
        return card;
    }

    /// <summary>The card of a room's report, which knows who has won, who was beaten when, and who fights on.</summary>
    public static Element CreateDefaultCard(Json seat)
    {
        var (card, extra) = CreateSeatCard(seat, TeamOf(seat), AiModes.Describe(seat["data"]));
        var detail = seat["detail"];
        var (text, look) = MatchSettlementHelper.ResultOf(seat) switch
        {
            SideResult.Won => ("胜利", "win"),
            SideResult.Undecided => ("BATTLE_FIGHTS_ON", "draw"),
            _ when detail["die"].Flag => (Standings.OutAt(detail["dieTime"].Int), "lose"),
            _ => ("失败", "lose"),
        };
        extra.Append(new GameLabel(text), $"report-result report-result--{look}");
        return card;
    }

    /// <param name="seats">the entries of a settlement</param>
    public static Standings CreateStandings(List<Json> seats)
    {
        var standings = new Standings();
        standings.Show(
            seats.Select(seat => new Side(
                seat["isUser"].Flag ? seat["user"]["name"].Text : Texts.Translate(seat["user"]["name"].Text),
                ColourOf(seat),
                seat["detail"]["buildCount"].Int,
                seat["detail"]["die"].Flag ? seat["detail"]["dieTime"].Int : null,
                IsOwn: seat["isUser"].Flag && seat["user"]["id"].Text == PlayerService.single.UserId,
                seat["data"]["group"].Int
            ))
        );
        return standings;
    }

    private static Colour ColourOf(Json seat) => SideLook.OfSide(seat["identity"].Int);

    private static Element Create(Colour colour, bool isUser, Json user, Json commander, string note = "")
    {
        var ownAvatar = user["avatar"].Text is { Length: > 0 } avatar ? avatar : UserAvatar;
        var name = isUser ? user["name"].Text : Texts.Translate(user["name"].Text);
        var characterId = commander.Exists ? commander.Int : 1;
        var picture = isUser ? ownAvatar : ComputerAvatar;
        return PlayerCard.Create(colour, name, picture, characterId, user["title"].Int, note);
    }

    private static string TeamOf(Json seat) =>
        seat["data"]["group"].Int is > 0 and var team ? Texts.Translate("ROOM_TEAM_NUMBER", team) : "";

    /// <param name="strength">how strong the seat's computer player is, where that is known</param>
    private static (Element Card, Element Extra) CreateSeatCard(Json seat, string team = "", string strength = "")
    {
        var isUser = seat["isUser"].Flag || seat["user"]["hasLeft"].Flag;
        var user = seat["user"];
        // A computer player's commander is named by its seat.
        var commander = isUser ? user["characterId"] : seat["data"]["characterId"];
        var notes = new[] { team, isUser ? "" : strength }.Where(note => note != "");
        var card = Create(ColourOf(seat), isUser, user, commander, string.Join(" · ", notes));
        var extra = PlayerCard.AddExtraContent(card);
        extra.Append("report-match-divider");
        var userId = user["id"].Text;
        var isOther = isUser && userId != "" && userId != GameSingleManager.single.GetUserId();
        if (isOther && !Project.IsLocalId(userId))
        {
            card.TakesPointer = true;
            card.OnClick(SoundType.Click, () => PlayerDialog.Show(userId));
        }
        return (card, extra);
    }

    private static void AddStat(Element parent, string labelKey, int value)
    {
        var line = parent.Append("report-stat-item");
        line.Append(new GameLabel(labelKey), "report-stat-label");
        line.Append(GameLabel.Plain($"{value}"), "report-stat-value");
    }

    private static void AddTrophies(Element parent, int trophy, int bonus)
    {
        var total = parent.Append("report-match-trophy");
        total.Append("report-match-trophy-icon");
        total.Append(
            GameLabel.Plain(Signed(trophy)),
            $"report-match-trophy-value report-match-trophy-value--{(trophy > 0 ? "up" : "down")}"
        );

        var parts = parent.Append("report-match-score-detail");
        parts.Append(
            GameLabel.Plain(Localization.Pair(ViewTools.L("STAT_RANK"), Signed(trophy - bonus))),
            "report-match-score-item"
        );
        if (bonus <= 0)
            return;
        parts.Append(
            GameLabel.Plain(Localization.Pair(ViewTools.L("STAT_BONUS"), Signed(bonus))),
            "report-match-score-item report-match-score-item--bonus"
        );
    }

    private static string Signed(int number) => number > 0 ? $"+{number}" : $"{number}";
}
