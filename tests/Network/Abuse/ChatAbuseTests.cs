namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>What a stranger can do to the open chats.</summary>
public sealed class ChatAbuseTests : AbuseTest
{
    /// <summary>One connection can have 64 frames that wait, and an address many connections.</summary>
    [Fact]
    public void AFrameThatMayWaitForTheDatabaseIsShort()
    {
        const string Topic = "any";
        using var stranger = NewStranger();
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
}
