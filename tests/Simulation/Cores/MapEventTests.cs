/*
 * Plays a match with five scripted map events and checks which of them fire and what they do to
 * their buildings. Time passes in anna.Run; between the runs the test causes a capture and a
 * surrender, which trigger the events that wait for them. One entry is broken and one disabled,
 * and the others must work regardless.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;

public class MapEventTests
{
    [Fact]
    public void MapEventsFireAndChangeTheirBuildings()
    {
        using var log = PlatformLog.Capture();
        var anna = new Device(
            "anna",
            Device.Map<LocalMap>(["anna", "ben", "cara"]),
            events:
            [
                // Capturing the house between the camps triggers the rebellion.
                """{"triggerType":1,"messageKey":"Occupy","source":{"type":5,"position":"11,2"},"target":{"type":5,"position":"11,2"},"actionParams":["Rebellion","large"],"text":"叛乱"}""",
                "{ damaged",
                """{"triggerType":2,"conditionKey":"PlayerCount","conditionCompare":4,"conditionValue":2,"repeatCount":1,"text":"只剩\n\n两人"}""",
                """{"triggerType":0,"timeMode":0,"timeDelay":1000,"target":{"type":5,"key":"2,11"},"actionParams":["AttrChange","force","-500"]}""",
                """{"triggerType":0,"enabled":false,"timeDelay":1000,"text":"nobody reads this"}""",
            ]
        );
        anna.Run(5);
        // The event takes 500 from a tower that began with 10, and its health stops at 0.
        Assert.Equal(0, anna.Logic.FindBuild("2,11")!.BattleProp.Health);

        anna.Do(GameAction.Move, "2,2", "11,2", 1f);
        var house = anna.Logic.FindBuild("11,2")!;
        // Houses start with identity 0, so any other value means that this one was captured.
        anna.Run(60, until: () => house.GetIdentity() != 0);
        Assert.Equal(
            (99, "fortress", house),
            (house.GetAccountId(), house.MapProp.Key, anna.Logic.GetPlayer(99)!.buildList[^1])
        );

        // Ben has seat 2. Do would send the action for Anna, so his goes straight to the frames;
        // it brings three people down to two.
        anna.Frames.AddAction(new PlayerAction(2, GameAction.GiveUp, null).ToObject());
        anna.Run(3);
        // The disabled text is in the filter so that it would show up here if it fired. Each line
        // break of the second text arrives as a space.
        Assert.Equal(
            ["叛乱", "只剩  两人"],
            anna.Heard.Where(line => line is "叛乱" or "只剩  两人" or "nobody reads this")
        );
        Assert.Equal([3], anna.Core.GameModule.EventModule.GetCompletedDefineIds());
        // The message counts from one: event 2 is the second entry, which is not valid JSON.
        Assert.Contains(
            "event 2 of the map is damaged",
            Assert.Single(log.Lines, line => line.Level == Severity.Error).Text
        );
        Errors.Expect("event 2 of the map is damaged");
    }
}
