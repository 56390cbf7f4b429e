namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Logic;

/// <summary>
/// Chat by topics. A message goes to all subscribers, its sender among them. "friend:ID_ID" belongs to two friends and
/// "team:NAME" to the members of a party; nobody else can read or write there. These two and "global:public" keep their latest
/// lines for whoever subscribes later. All other topics are open to everybody and keep nothing.
/// <para>
/// It waits for the database under a lock of its own, and takes the centre's only to send: matches need that.
/// </para>
/// </summary>
public sealed class Chat(DevelopmentServer server, Action<Action> atCentre, Func<IEnumerable<CentreSession>> players)
{
    private const int LongestLine = 200;

    private const string EverybodysTopic = "global:public";
    private const int MostTopics = 64;
    private const int LongestTopic = 100;

    private readonly Lock _lock = new();

    private enum Kind
    {
        Open,
        Global,
        Friend,
        Party,
    }

    public void Receive(CentreSession sender, string senderId, int what, byte[] body)
    {
        lock (_lock)
        {
            switch ((ChatEvent)what)
            {
                case ChatEvent.Subscribe when sender.Topics.Count < MostTopics:
                    Subscribe(sender, senderId, Encoding.UTF8.GetString(body));
                    break;
                case ChatEvent.UnSubscribe:
                    sender.Topics.Remove(Encoding.UTF8.GetString(body));
                    break;
                case ChatEvent.Publish:
                    var fields = Pack.Read(body);
                    Publish(sender, senderId, fields.Text(0), fields.Text(1).ReplaceLineEndings(" ").Trim());
                    break;
                default:
                    throw new InvalidDataException($"chat event {what} is refused");
            }
        }
    }

    private void Subscribe(CentreSession player, string playerId, string topic)
    {
        var members = MembersFor(playerId, topic);
        player.Topics.Add(topic);
        if (KindOf(topic) == Kind.Open)
            return;
        var lines = server.ChatLog.Read(topic);
        var hadNews = members.Count > 0 && server.ChatLog.CountUnread(topic, playerId) > 0;
        atCentre(() =>
        {
            Send(player, topic, ChatService.KeptLines, writer: "");
            foreach (var (writer, text) in lines)
                Send(player, topic, text, writer);
        });
        // Who is away may never get what was sent just now.
        if (members.Count > 0 && player.Carrier is not null)
            server.ChatLog.MarkRead(topic, playerId);
        if (hadNews)
            server.Presence.Inform(playerId);
    }

    private void Publish(CentreSession sender, string senderId, string topic, string text)
    {
        var members = MembersFor(senderId, topic);
        if (text.Length is 0 or > LongestLine)
            throw new InvalidDataException($"a chat line has {text.Length} characters");
        if (!MayWriteNow(sender, senderId, topic) || !TryKeep(senderId, topic, text))
        {
            atCentre(() => Send(sender, topic, ChatService.TooFast, writer: ""));
            return;
        }

        List<(string Id, bool IsHere)> readers = [];
        atCentre(() =>
        {
            foreach (var reader in players().Where(player => player.Topics.Contains(topic)))
            {
                if (members.Count > 0 && !members.Contains(reader.PlayerId!))
                    continue;
                Send(reader, topic, text, senderId);
                readers.Add((reader.PlayerId!, reader.Carrier is not null));
            }
        });
        foreach (var member in members)
        {
            if (readers.Contains((member, true)))
                server.ChatLog.MarkRead(topic, member);
            else if (!readers.Contains((member, false)))
                server.Presence.Inform(member);
        }
    }

    /// <summary>False while the disk is full. The sender can write the line again: without an answer, his later ones would wait for it.</summary>
    private bool TryKeep(string senderId, string topic, string text)
    {
        try
        {
            if (KindOf(topic) != Kind.Open)
                server.ChatLog.Add(topic, senderId, text);
            return true;
        }
        catch (Refusal)
        {
            return false;
        }
    }

    /// <summary>What friends and parties write is kept in as many topics as there are of them.</summary>
    private bool MayWriteNow(CentreSession sender, string senderId, string topic) =>
        server.Spent.Take(Limits.ChatLines, senderId)
        && (KindOf(topic) is Kind.Open or Kind.Global || server.Spent.Take(Limits.Disk, sender.Address));

    /// <summary>The members of a topic, for one of them. Empty for a topic that is open to everybody.</summary>
    private List<string> MembersFor(string playerId, string topic)
    {
        var members = MembersOf(topic).ToList();
        var isOpen = KindOf(topic) is Kind.Open or Kind.Global;
        if (topic.Length > LongestTopic || (!isOpen && !members.Contains(playerId)))
            throw new InvalidDataException("a chat topic is closed to this player");
        return members;
    }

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
