namespace Hexmarch.Tests;

using global::Game.Basics;

public class EndTests
{
    private const int TimeOut = 60_000;

    [Theory]
    // Three sides with a camp each; the last also owns the map's target. Columns: who captures whose camp (or the
    // target), and the resulting statuses.
    [InlineData("finish", "", 0, "Playing Playing Playing")]
    [InlineData("finish", "1:2 1:3 1:target", 0, "Finish Fail Fail")]
    [InlineData("finish", "1:2 1:3", 0, "Playing Fail Fail")]
    [InlineData("score", "", 0, "Playing Playing Playing")]
    [InlineData("score", "1:2", 0, "Playing Finish Playing")]
    [InlineData("time", "1:2", 0, "Playing Fail Playing")]
    [InlineData("time", "1:target", 0, "Success Fail Fail")]
    // The last side loses its camp, so the target becomes neutral.
    [InlineData("time", "1:2 1:3", 0, "Success Fail Fail")]
    // Rebels take the target, and nobody is left but the first side.
    [InlineData("time", "4:target 1:2 1:3", 0, "Success Fail Fail")]
    [InlineData("time", "", TimeOut, "Playing Playing Playing")]
    [InlineData("time", "", TimeOut + 200, "Fail Fail Fail")]
    [InlineData("countdown", "1:2", TimeOut - 200, "Playing Fail Playing")]
    [InlineData("countdown", "1:2", TimeOut, "Success Fail Success")]
    [InlineData("countdown", "", TimeOut, "Fail Fail Success")]
    [InlineData("countdown", "", TimeOut, "Success Success Success", 1)]
    [InlineData("never", "1:2 1:3 1:target", 0, "None None None")]
    public void EachEndRuleDecidesWhoWinsAndLoses(string rule, string captures, int time, string statuses, int team = 0)
    {
        var match = new Match(map: map =>
        {
            map.EndType = rule;
            map.TimeOut = TimeOut;
            map.Target = "9,9";
        });
        GamePlayer[] sides = [match.Side(1, team), match.Side(2, team), match.Side(3, team * 2)];
        var builds = sides.ToDictionary(side => $"{side.id}", side => match.Build(3 * side.id, 1, "hall", side));
        builds["target"] = match.Build(9, 9, "house", sides[2]);
        GamePlayer[] attackers = [.. sides, match.Logic.MakeNpc(4, 0, isTarget: false)];
        match.Logic.Ready();
        foreach (var capture in captures.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            match.Logic.ChangeBuild(match.Troops(20, 20, attackers[capture[0] - '1']), builds[capture[2..]]);
        match.Run(time);
        Assert.Equal(statuses, string.Join(' ', sides.Select(side => match.Logic.CheckPlayer(side.id))));
        Assert.Equal(GamePlayer.Status.None, match.Logic.CheckPlayer(7));
    }
}
