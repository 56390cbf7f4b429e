namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Logic;

/// <summary>
/// Chat by topics. A message goes to all subscribers, its sender among them. "friend:ID_ID" belongs to two friends and
/// "team:NAME" to the members of a party; nobody else can read or write there. These two and "global:public" keep their latest
/// lines for whoever subscribes later. All other topics are open to everybody and keep nothing.
/// </summary>
public sealed class Chat(DevelopmentServer server)
{
    public const int LongestLine = 200;

    private const string EverybodysTopic = "global:public";
    private const int MostTopics = 64;
    private const int LongestTopic = 100;

    /// <summary>Each brings all lines that a topic keeps. After a reconnect a client subscribes to all its topics again.</summary>
    private readonly Allowances<string> _subscriptions = new(server.Options.Time, 2 * MostTopics, perSecond: 2);
    private readonly Allowances<string> _linesOfPlayers = new(server.Options.Time, atOnce: 8, perSecond: 1 / 1.5);

    /// <summary>In the topic of everybody, for all players behind one address. It keeps 100 lines.</summary>
    private readonly Allowances<string> _publicLinesOfAddresses = new(server.Options.Time, atOnce: 20, perSecond: 1);

    private enum Kind
    {
        Open,
        Global,
        Friend,
        Party,
    }

    public void Receive(CentreSession sender, int what, byte[] body, IEnumerable<CentreSession> everybody)
    {
        switch ((ChatEvent)what)
        {
            case ChatEvent.Subscribe when sender.Topics.Count < MostTopics && _subscriptions.Take(sender.PlayerId!):
                Subscribe(sender, Encoding.UTF8.GetString(body));
                break;
            case ChatEvent.UnSubscribe:
                sender.Topics.Remove(Encoding.UTF8.GetString(body));
                break;
            case ChatEvent.Publish:
                var fields = Pack.Read(body);
                Publish(sender, fields.Text(0), fields.Text(1).ReplaceLineEndings(" ").Trim(), everybody);
                break;
            default:
                throw new InvalidDataException($"chat event {what} is refused");
        }
    }

    private void Subscribe(CentreSession player, string topic)
    {
        RequireMember(player.PlayerId!, topic);
        player.Topics.Add(topic);
        if (KindOf(topic) == Kind.Open)
            return;
        Send(player, topic, ChatService.KeptLines, writer: "");
        foreach (var (writer, text) in server.ChatLog.Read(topic))
            Send(player, topic, text, writer);
        var hadNews = KindOf(topic) != Kind.Global && server.ChatLog.CountUnread(topic, player.PlayerId!) > 0;
        MarkRead(player, topic);
        if (hadNews)
            server.Presence.Inform(player.PlayerId!);
    }

    private void Publish(CentreSession sender, string topic, string text, IEnumerable<CentreSession> everybody)
    {
        var senderId = sender.PlayerId!;
        RequireMember(senderId, topic);
        if (text.Length is 0 or > LongestLine)
            throw new InvalidDataException($"a chat line has {text.Length} characters");
        if (!MayWriteNow(sender, topic))
        {
            Send(sender, topic, ChatService.TooFast, writer: "");
            return;
        }

        var keepsLines = KindOf(topic) != Kind.Open;
        if (keepsLines)
            server.ChatLog.Add(topic, senderId, text);
        var readers = everybody
            .Where(session => session.Topics.Contains(topic) && IsMember(session.PlayerId!, topic))
            .ToList();
        foreach (var reader in readers)
        {
            Send(reader, topic, text, senderId);
            if (keepsLines)
                MarkRead(reader, topic);
        }
        foreach (var absent in MembersOf(topic).Except(readers.Select(reader => reader.PlayerId!)))
            server.Presence.Inform(absent);
    }

    private void MarkRead(CentreSession reader, string topic)
    {
        // Who is away may never get what was sent just now.
        if (reader.Carrier is not null && KindOf(topic) != Kind.Global)
            server.ChatLog.MarkRead(topic, reader.PlayerId!);
    }

    private bool MayWriteNow(CentreSession sender, string topic) =>
        _linesOfPlayers.Take(sender.PlayerId!)
        && (KindOf(topic) != Kind.Global || _publicLinesOfAddresses.Take(sender.Address));

    private void RequireMember(string playerId, string topic)
    {
        if (topic.Length > LongestTopic || !IsMember(playerId, topic))
            throw new InvalidDataException("a chat topic is closed to this player");
    }

    private bool IsMember(string playerId, string topic) =>
        KindOf(topic) is Kind.Open or Kind.Global || MembersOf(topic).Contains(playerId);

    /// <summary>Empty for a topic that is open to everybody.</summary>
    private IEnumerable<string> MembersOf(string topic)
    {
        var name = topic[(topic.IndexOf(':') + 1)..];
        return KindOf(topic) switch
        {
            Kind.Friend when name.Split('_') is [var one, var other] && IsFriendTopic(topic, one, other) =>
            [
                one,
                other,
            ],
            Kind.Party => server.Presence.MembersOf(name),
            _ => [],
        };
    }

    private bool IsFriendTopic(string topic, string one, string other) =>
        topic == ChatLog.FriendTopic(one, other) && server.Friendships.AreFriends(one, other);

    private static Kind KindOf(string topic) =>
        topic.Split(':')[0] switch
        {
            _ when topic == EverybodysTopic => Kind.Global,
            "friend" => Kind.Friend,
            "team" => Kind.Party,
            _ => Kind.Open,
        };

    private static void Send(CentreSession reader, string topic, string text, string writer) =>
        reader.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([topic, text, writer])));
}
