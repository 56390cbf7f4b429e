namespace Hexmarch.Tests;

using global::Core.Defines;
using global::Game.Basics;

public class MarchTests
{
    /// <summary>Two halls of one side, five cells apart, and troops that need 1400 ms a cell.</summary>
    private static (Match, GameBuild From, GameBuild To) TwoHalls(int troops = 40, int held = 0)
    {
        var match = new Match(content: true);
        var player = match.Side(1);
        var (from, to) = (match.Build(2, 2, "base", player, troops), match.Build(7, 2, "base", player, held));
        match.Road(from, to).Logic.Ready();
        return (match, from, to);
    }

    [Fact]
    public void TroopsWalkHalfACellAtATime()
    {
        var (match, from, to) = TwoHalls();
        var heard = Listener.On(match);
        match.Logic.GoTo(1, "2,2", "7,2", 0.5f, null);
        match.Run(20000);
        Console.WriteLine(string.Join('\n', heard));
    }
}
