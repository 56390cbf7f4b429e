namespace project.core.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.game.request;

/// <summary>The matches that are saved on this device, newest first, to replay or to delete.</summary>
public sealed class RecordDialog() : ListDialog(TemplateName)
{
    public const string TemplateName = "RecordDialog";

    /// <param name="onConfirm">gets the id of the record to replay</param>
    public void Show(Action<int>? onConfirm)
    {
        Begin(onConfirm);
        foreach (var record in GameSingleManager.single.GetRecords().Reverse())
            AddRecord(record);
        ShowTipIfEmpty();
        ShowDialog();
    }

    private void AddRecord(Json record)
    {
        var id = record["id"].Int;
        var row = AddRow(id, "record-item");
        var isOfThisVersion = GameSingleManager.single.CanPlayRecord(id);
        row.SetClass("record-item--old", !isOfThisVersion);
        row.Append($"record-result-dot record-result--{record["result"].Text}");
        var info = row.Append("record-info");
        FillTopRow(info.Append("record-top-row"), record);
        var details = info.Append("record-bottom-row");
        FillBottomRow(details, record);
        if (!isOfThisVersion)
        {
            var version = Texts.Translate("SETTING_VERSION", record["version"].Text);
            details.Append(GameLabel.Plain(version), "record-duration");
        }

        var right = row.Append("record-right");
        var delete = right.Append(new Button(), "record-delete-btn");
        delete.Append("record-delete-icon");
        delete.On<Click>(click =>
        {
            click.Stop();
            ViewTools.Play(SoundType.Click);
            DeleteOnce(() => Delete(id, row));
        });
        var time = DateTools.GetDate(record["timestamp"].Int).ToLocalTime();
        right.Append(GameLabel.Plain($"{time:yyyy-MM-dd HH:mm:ss}"), "record-time");
    }

    private void Delete(int id, Element row)
    {
        GameSingleManager.single.DelRecord(id);
        RemoveRow(row);
        ShowTipIfEmpty();
    }

    private static void FillTopRow(Element row, Json record)
    {
        var type = record["mapType"].Text;
        row.Append(new GameLabel(MapTypeKey(type, record["mapClasses"].Text)), "record-type");
        if (MapName(record) is { Length: > 0 } name)
        {
            var isPlayersMap = type is MapTypes.Custom or MapTypes.Room;
            row.Append(isPlayersMap ? GameLabel.Plain(name) : new GameLabel(name), "record-map-name");
        }
        var result = record["result"].Text;
        row.Append(new GameLabel(ResultKey(result)), $"record-result-text record-result-text--{result}");
    }

    /// <summary>The game's own maps have a name in each language.</summary>
    private static string MapName(Json record)
    {
        var isOfRoom = record["mapType"].Text == MapTypes.Room;
        var map = (isOfRoom ? record["roomInfo"]["mapInfo"] : record["customMap"]).Copy();
        if (map.IsObject)
            MapRequest.TranslateName(map);
        var name = map["name"] is { IsText: true, Text.Length: > 0 } own ? own : record["mapName"];
        return name.IsText ? name.Text : "";
    }

    /// <summary>
    /// Beside and against whom the player fought, in a room that does not hide it, and how strong the computer players were.
    /// </summary>
    private static (string Partners, string Opponents) OthersIn(Json record)
    {
        var room = record["roomInfo"].IsObject ? record["roomInfo"] : record["matchInfo"];
        if (room["roomAnonymous"].Flag)
            return ("", "");
        var comma = Localization.Instance.Comma;
        var ownId = GameSingleManager.single.GetUserIdIn(room);
        var seats = room["roomData"]["playerList"];
        var ownTeam = room["playerData"].Where(IsSelf).Select(TeamOf).FirstOrDefault();
        var people = room["playerData"]
            .Where(player => !IsSelf(player))
            .ToLookup(IsOpponent, player => player["user"]["name"].Text);
        var opponents = people[true].ToList();
        // The computer players of a ranked match have no strength that anybody chose.
        if (record["mapType"].Text == MapTypes.Room)
        {
            var computers = seats.Where(seat => !seat["isUser"].Flag && IsOpponent(seat)).ToList();
            if (computers.Count > 0)
                opponents.Add(Describe(computers));
        }
        return (string.Join(comma, people[false]), string.Join(comma, opponents));

        bool IsSelf(Json player) => player["user"]["id"].Text == ownId;
        string Describe(List<Json> computers) =>
            Texts.Translate(
                "RECORD_COMPUTERS",
                string.Join(comma, computers.Select(seat => AiModes.Describe(seat["data"])).Distinct())
            );
        bool IsOpponent(Json player) => ownTeam == 0 || TeamOf(player) != ownTeam;
        int TeamOf(Json player) =>
            seats
                .Where(seat => seat["identity"].Int == player["identity"].Int)
                .Select(seat => seat["data"]["group"].Int)
                .FirstOrDefault();
    }

    private static void FillBottomRow(Element row, Json record)
    {
        var (partners, opponents) = OthersIn(record);
        if (partners != "")
            row.Append(GameLabel.Plain(Texts.Translate("RECORD_WITH", partners)), "record-duration");
        if (opponents != "")
            row.Append(GameLabel.Plain(Texts.Translate("RECORD_AGAINST", opponents)), "record-duration");
        if (record["mapType"].Text == MapTypes.Challenge)
            row.Append(new GameLabel(AiModes.NameOf(record["mapMode"].Text)), "record-duration");
        row.Append(GameLabel.Plain(DateTools.GetEasyFormatTime(record["duration"].Int)), "record-duration");
        if (record["score"].Int is > 0 and var score)
            row.Append(GameLabel.Plain($"{score}"), "record-score");
    }

    private void ShowTipIfEmpty()
    {
        var isEmpty = ListContainer.Children.Count == 0;
        Part("empty-tip").IsDisplayed = isEmpty;
        ListContainer.IsDisplayed = !isEmpty;
        Part("confirm-btn").IsDisplayed = !isEmpty;
    }

    private static string MapTypeKey(string type, string classes) =>
        (type, classes) switch
        {
            (MapTypes.Challenge, _) => "MAP_TYPE_CAMPAIGN",
            (MapTypes.Endless, _) => "MAP_TYPE_CHALLENGE",
            (MapTypes.Match, _) => "MAP_TYPE_MATCH",
            (MapTypes.Ranked, _) => "MAP_TYPE_RANKED",
            (MapTypes.Custom or MapTypes.Room, "stage") => "MAP_TYPE_STAGE",
            (MapTypes.Custom or MapTypes.Room, "battle") => "MAP_TYPE_BATTLE",
            (MapTypes.Custom or MapTypes.Room, _) => "MAP_TYPE_WORKSHOP",
            _ => type,
        };

    private static string ResultKey(string result) =>
        result switch
        {
            "success" => "RESULT_SUCCESS",
            "fail" => "RESULT_FAIL",
            "finish" => "RESULT_FINISH",
            "interrupted" => "RESULT_INTERRUPTED",
            _ => result,
        };
}
