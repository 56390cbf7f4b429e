/*
 * Drives the server's chat through real centre connections and checks both ends: what each client
 * hears and what ChatLog has stored. A Chatter sends requests over its own Peer, and what comes
 * back passes through OnAcceptAsync into Heard, where the tests wait for it with Until. Where
 * silence is expected there is nothing to wait for, so a later request on the same connection,
 * such as ListRooms, comes before the check.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>Who may read and write on the centre's chat topics, and what is kept for whoever is away.</summary>
public sealed class ChatTests : ServerTest
{
    [Fact]
    public void OnlyFriendsReadTheirChatAndALineWaitsForWhoeverIsAwayAlsoOverARestart()
    {
        // Ben is only an id at first. Without a connection he cannot read Ada's line, so it has to
        // be kept for him.
        var (ada, carl, bensId) = (new Chatter(this), new Chatter(this), NewPlayer());
        Befriend(ada.Id, bensId);
        var topic = ChatLog.FriendTopic(ada.Id, bensId);

        carl.Subscribe(topic);
        ada.Subscribe(topic);
        ada.Say(topic, "are you there?");
        carl.Say(topic, "I am Ben");
        Until(() => ada.Heard.Contains($"{ada.Id}: are you there?"));
        ListRooms(carl.Peer);
        var topics = new[] { ChatLog.FriendTopic(carl.Id, bensId), topic, ChatLog.FriendTopic(bensId, bensId) };
        // One count per topic, in the order asked. The middle one is 1 and not 2, so Carl's line
        // to a topic of others was not kept.
        Assert.Equal([0, 1, 0], Server.ChatLog.CountUnread(topics, bensId));

        RestartServer(() => { });
        var ben = new Chatter(this, bensId);
        ben.Subscribe(topic);
        Until(() => ben.Heard.Contains($"{ada.Id}: are you there?"));
        Assert.Equal(0, Server.ChatLog.CountUnread(topic, ben.Id));
        Assert.Empty(carl.Heard);
        Assert.Single(ada.Heard);

        // The end of a friendship takes its chat along.
        Server.Friendships.End(ada.Id, ben.Id);
        // Ben subscribed while the friendship lasted, so this shows that an old subscription is
        // not enough to write.
        ben.Say(topic, "wait!");
        ListRooms(ben.Peer);
        Assert.Single(ben.Heard);
        Assert.Empty(Server.ChatLog.Read(topic));
    }

    /// <summary>Fifty guests of one address are soon friends, and write day and night.</summary>
    [Fact]
    public void AnAddressWritesOnlySoManyLinesThatAreKeptAndIsToldSo()
    {
        var (ada, absent) = (new Chatter(this), NewPlayer());
        Befriend(ada.Id, absent);
        var topic = ChatLog.FriendTopic(ada.Id, absent);
        ada.Subscribe(topic);
        ada.Say(topic, "hello");
        Until(() => ada.Heard.Contains($"{ada.Id}: hello"));

        // Twice what may be spent at once is taken from this address beforehand, so the next line
        // finds nothing left.
        Server.Spent.Take(Limits.Disk, "127.0.0.1", 2 * Limits.Disk.AtOnce);
        ada.Say(topic, "are you there?");
        // A refusal carries no sender, hence the text begins with the colon.
        Until(() => ada.Heard.Contains($": {ChatService.TooFast}"));
        Assert.Equal([(ada.Id, "hello")], Server.ChatLog.Read(topic));
    }

    /// <summary>Without an answer, the game would hold all later lines back.</summary>
    [Fact]
    public void WhoeverWritesWhileTheDiskIsFullIsToldToTryAgain()
    {
        var ada = new Chatter(this);
        ada.Subscribe("global:public");
        // With query_only set, SQLite refuses changes to the database, so storing the line fails
        // as it would on a full disk.
        Server.Database.Execute($"PRAGMA query_only = 1");
        ada.Say("global:public", "hello");
        Until(() => ada.Heard.Contains($": {ChatService.TooFast}"));

        Server.Database.Execute($"PRAGMA query_only = 0");
        ada.Say("global:public", "hello");
        Until(() => ada.Heard.Contains($"{ada.Id}: hello"));
    }

    [Fact]
    public void APartysChatIsForItsMembersAndAFloodIsCutOff()
    {
        var (ada, ben, carl) = (new Chatter(this), new Chatter(this), new Chatter(this));
        foreach (var member in new[] { ada, ben })
            Server.Presence.SetParty(member.Id, new("blue", [ada.Id, ben.Id], IsSearching: false));
        foreach (var player in new[] { ada, ben, carl })
            player.Subscribe("team:blue");
        // Ada's flood comes over another connection, so Ben's subscription must have been handled
        // before it starts.
        ListRooms(ben.Peer);

        for (var line = 1; line <= 30; line++)
            ada.Say("team:blue", $"line {line}");
        Until(() => ada.Heard.Contains($": {ChatService.TooFast}"));
        ListRooms(ada.Peer);
        ben.Say("team:blue", "stop it");
        Until(() => ben.Heard.Contains($"{ben.Id}: stop it"));
        // Ada's 30 lines were handled before Ben spoke, so his own line comes after them. It does
        // not contain "line" and is not counted.
        Assert.InRange(ben.Heard.Count(line => line.Contains("line")), 1, 15);
        Assert.DoesNotContain(ben.Heard, line => line.Contains(ChatService.TooFast));
        Assert.Empty(carl.Heard);
    }

    [Fact]
    public void OfOpenTopicsOnlyEverybodysKeepsItsLatestLines()
    {
        var ada = new Chatter(this);
        foreach (var topic in (string[])["global:mine", "global:public"])
        {
            ada.Subscribe(topic);
            ada.Say(topic, "hello");
        }
        Until(() => ada.Heard.Count == 2);
        Assert.Empty(Server.ChatLog.Read("global:mine"));
        Assert.Single(Server.ChatLog.Read("global:public"));

        // These go straight into the log, past the limits on a writer. With "hello" they are 101,
        // so the oldest must go; if it were still there, int.Parse would throw.
        for (var line = 1; line <= 100; line++)
            Server.ChatLog.Add("global:public", ada.Id, $"{line}");
        Assert.Equal(
            Enumerable.Range(1, 100),
            Server.ChatLog.Read("global:public").Select(line => int.Parse(line.Text))
        );
    }

    /// <summary>To the database, "07" is the same number as "7". Each such topic would keep lines of its own.</summary>
    [Fact]
    public void TwoFriendsHaveOneTopic()
    {
        var (ada, ben) = (new Chatter(this), new Chatter(this));
        Befriend(ada.Id, ben.Id);
        var theirs = ChatLog.FriendTopic(ada.Id, ben.Id);
        // For a player 7 these have "07", " 7" and "7" after the colon. Only the last spelling may
        // keep a line.
        string[] topics = [theirs.Replace(":", ":0"), theirs.Replace(":", ": "), theirs];
        foreach (var topic in topics)
        {
            ben.Subscribe(topic);
            ben.Say(topic, "hello");
        }
        // The refused topics give nothing to wait for. This line is sent after them on the same
        // connection, so they have been handled once it is heard.
        ben.Subscribe("done");
        ben.Say("done", "done");
        Until(() => ben.Heard.Contains($"{ben.Id}: done"));
        Assert.Equal([0, 0, 1], topics.Select(topic => Server.ChatLog.Read(topic).Count));
    }

    /// <summary>A player's real centre client with its chat service.</summary>
    private sealed class Chatter : NetworkListener, ServiceListener
    {
        private readonly VorlanProxy _chat;

        public Chatter(ChatTests test, string? id = null)
        {
            Peer = test.Connect(test.NewPeer(id));
            _chat = Peer.Centre.Register(ServiceNumber.Chat, this);
        }

        public Peer Peer { get; }
        public string Id => Peer.Id;

        /// <summary>"SENDER: TEXT"</summary>
        public ConcurrentQueue<string> Heard { get; } = [];

        public void Subscribe(string topic) => _chat.Send((byte)ChatEvent.Subscribe, topic.GetBytes());

        public void Say(string topic, string text) => _chat.SendObject((byte)ChatEvent.Publish, [topic, text]);

        public bool OnAcceptAsync(byte code, MessageReader message)
        {
            // The parts are topic, text and sender. KeptLines is left out, so that counts of Heard
            // cover only chat lines and refusals.
            var items = new Items(message.ReadObject());
            if (items.Text(1) != ChatService.KeptLines)
                Heard.Enqueue($"{items.Text(2)}: {items.Text(1)}");
            return true;
        }

        void ServiceListener.OnAcceptSync(byte code, object?[]? objects) { }
    }
}
