/*
 * Runs real matches to see that casts end and clean up outside the small test scenes. Watch starts
 * a match on the stage and Run moves it on; the first test then holds the match and ends the
 * stage, the second follows the panel of a single message.
 */
namespace Hexmarch.Tests;

using Ashdrake.Elements;
using Hexmarch.Engine;
using Kiv;

/// <summary>The services, engines and effects in a real match of computer players.</summary>
public class MatchEffectsTests : WithMatch
{
    [Fact]
    public void EveryCastOfAMatchEndsAndTheMatchLeavesNoEntity()
    {
        Watch("official/$5");
        SeeEverything();
        var shots = 0;
        // 600 steps of 0.2 seconds make two minutes of match. The sum counts sightings, so one
        // effect seen in two steps counts twice.
        for (var step = 0; step < 600; step++)
        {
            Run(0.2f, frame: 0.2f);
            shots += Scenes.FindAll<LaunchEffect>().Count;
        }
        Assert.True(shots > 0, "no tower was seen to shoot");

        // Once the match is held, five seconds must be enough for running casts to finish.
        Match.IsHeld = true;
        Run(5, frame: 0.1f);
        Assert.Empty(Scenes.FindAll<BaseEngine>());
        Assert.Empty(Scenes.FindAll<LaunchEffect>());

        // The world is fetched before the stage ends, so that its entities can still be counted
        // afterwards.
        var world = Stage.World!;
        Stage.End();
        Assert.Equal(0, world.Count);
    }

    [Fact]
    public void AMessageShowsItsTextUntilItIsRecovered()
    {
        Watch();
        var place = Match.Capital.GetPosition();
        var message = new SceneObject("message").Add<MessageElement>();
        message.Init(1);
        message.Message("here", place);
        Run(0.1f);
        // Kept in a variable because its visibility is checked again after the recovery.
        var panel = message.Panel!.SceneObject;
        Assert.Equal("here", panel.Find<Hexmarch.Engine.Canvases.Text>()!.Content);
        Assert.True(panel.IsShown);
        message.Recovery();
        Assert.False(panel.IsShown);
    }
}
