namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What a stranger can do to the open chats.</summary>
public sealed class ChatAbuseTests : AbuseTest
{
    [Theory]
    [InlineData("global:public")]
    [InlineData("any other")]
    public void ManyGuestsOfOneAddressDoNotDrownAnOpenChat(string topic)
    {
        var time = new JumpingTime();
        Time = time;
        using var reader = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        reader.Send(Service.Chat.Frame(ChatEvent.Subscribe, topic.GetBytes()));
        Flood();
        Until(() => Lines() >= 20);
        Assert.InRange(Lines(), 20, 40);

        // Nor when they go on and on.
        var before = Lines();
        time.Ahead = TimeSpan.FromSeconds(20);
        Flood();
        Until(() => Lines() >= before + 8);
        Assert.InRange(Lines() - before, 8, 20);

        void Flood()
        {
            for (var guest = 0; guest < 20; guest++)
            {
                using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
                for (var line = 0; line < 5; line++)
                    stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([topic, "spam"])));
                stranger.Send(new Frame((int)VorlanType.Ping, []));
                Until(() => stranger.Heard.Any(frame => frame.Code == (int)VorlanType.Pong));
            }
        }

        int Lines() => reader.Heard.Count(frame => frame.Code == Service.Chat.Frame(ChatEvent.Publish, []).Code);
    }

    /// <summary>One connection can have 64 frames that wait, and an address many connections.</summary>
    [Fact]
    public void AFrameThatMayWaitForTheDatabaseIsShort()
    {
        const string Topic = "any";
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        stranger.Send(Service.Chat.Frame(ChatEvent.Subscribe, Topic.GetBytes()));
        stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([Topic, "long", new byte[100_000]])));
        stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([Topic, "short"])));
        Until(() => Lines().Contains("short"));
        Assert.DoesNotContain("long", Lines());

        string[] Lines() =>
            [
                .. stranger
                    .Heard.Where(frame => frame.Code == Service.Chat.Frame(ChatEvent.Publish, []).Code)
                    .Select(frame => Pack.Read(frame.Body).Text(1)),
            ];
    }

    [Fact]
    public void WhoeverSubscribesAgainAndAgainGetsTheKeptLinesOnlySoOften()
    {
        var id = NewPlayer();
        Server.ChatLog.Add("global:public", id, "hello");
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        for (var time = 0; time < 2000; time++)
            stranger.Send(Service.Chat.Frame(ChatEvent.Subscribe, "global:public"u8.ToArray()));
        stranger.Send(new RoomNote(RoomAct.Find));
        Until(() => stranger.Heard.Any(frame => frame.Code / ServiceFrames.EventsOfAService == (int)Service.Rooms));
        Assert.InRange(stranger.Heard.Count(frame => frame.Code / ServiceFrames.EventsOfAService == 1), 2, 1000);
    }
}
