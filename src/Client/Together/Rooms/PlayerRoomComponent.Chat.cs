namespace project.game.component;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using Member = PlayerRoomPlayerInfo;

// Phrases between the players of a room or a ranked match.
public sealed partial class PlayerRoomComponent
{
    public const int ChatMaxLength = 100;

    private const float ChatPauseSeconds = 1.5f;
    private const int MostChatLines = 100;
    private const string RepeatLines = "repeatChat";

    /// <summary>After an outage, until the lines that the centre has kept are here.</summary>
    private const float KeptLinesSeconds = 2;

    /// <summary>
    /// A sender may have written one line in each second, more than an honest one. Those of an outage arrive together, and it
    /// lasts a minute at most.
    /// </summary>
    private readonly Allowances<string> _lines = new(() => Stage.Clock.Time, atOnce: 60, perSecond: 1);
    private float _lastChatTime = float.NegativeInfinity;

    /// <summary>The player's own lines, until they come back. A breaking connection may swallow one without a word.</summary>
    private readonly List<string> _sentLines = [];

    /// <summary>A ranked match has no room record. This gives its chat the names and colours of the players.</summary>
    public void InitMatchDetail(Json? players)
    {
        if (players is not { Count: > 0 })
            return;
        var seats = players.Select(player =>
            Json.Object()
                .With("identity", player["identity"])
                .With("isUser", player["isUser"])
                .With("user", Json.Object().With("id", player["userId"].Text).With("name", player["name"].Text))
        );
        State[DETAIL] = Json.Object().With(PlayerRoomInfo.RoomData, Json.Object().With("playerList", Json.List(seats)));
    }

    /// <summary>False for a text that was not sent.</summary>
    public bool Chat(string? message)
    {
        if (IsSingle() || !IsConnect() || !InRoom() || SanitizeChat(message) is not { } text)
            return false;
        if (Stage.Clock.Time - _lastChatTime < ChatPauseSeconds)
        {
            Toast.Info("太快了，休息一下");
            return false;
        }
        _lastChatTime = Stage.Clock.Time;
        _sentLines.Add(text);
        Page.Trigger(SystemEvent.RoomSendChat, text);
        return true;
    }

    /// <summary>The connection works again. Own lines that have not come back soon never arrived, and are sent again.</summary>
    public void RepeatChat() =>
        Page.Every(
            RepeatLines,
            KeptLinesSeconds,
            () =>
            {
                Page.CancelRound(RepeatLines);
                foreach (var text in _sentLines)
                    Page.Trigger(SystemEvent.RoomSendChat, text);
            }
        );

    public void AddChat(string userId, string message)
    {
        var seat = SeatOf(userId);
        // A ranked match has no other name than the player's own.
        var name = seat[Member.ShownName].Exists ? seat[Member.ShownName] : seat["user"]["name"];
        var line = Json.Object()
            .With("name", name.Exists ? name.Text : userId)
            .With("message", message)
            .With("identity", seat["identity"].Int);
        Keep(line);
        Page.Send(Message.Chat, line);
        Page.RefreshUI();
    }

    /// <summary>For the room's page. Only the fixed phrases are translated.</summary>
    private void Keep(Json line)
    {
        var lines = State[CHAT];
        if (lines.Count == MostChatLines)
            lines.RemoveAt(0);
        var text = line["message"].Text;
        if (ChatView.QuickMessages.Contains(text))
            text = Texts.Translate(text);
        lines.Add(line.Copy().With("text", text).With("colour", $"Player{line["identity"].Int}"));
    }

    /// <summary>Null when nothing visible is left.</summary>
    private static string? SanitizeChat(string? message)
    {
        var text = ForeignText.Clean((message ?? "").Trim(), ChatMaxLength);
        return text == "" ? null : text;
    }

    private void OnChat(Json line)
    {
        if (!line["message"].Exists || SanitizeChat(line["message"].Text) is not { } text)
            return;
        var sender = line["senderId"].Text;
        if (sender == OwnId)
            _sentLines.Remove(text);
        if (_lines.Take(sender))
            AddChat(sender, text);
    }
}
