namespace Hexmarch.Matches;

using Flowgrid.Nodes;
using Game;
using Game.Basics;
using Kiv;

/// <summary>Prints the events of a match.</summary>
public sealed class Story(ComputerMatch match, int interval = 30)
{
    private readonly Dictionary<GameBuild, (int Side, string Key, int Strengthen, int Tool)> _known = [];
    private readonly HashSet<GameUnit> _machines = [];
    private int _nextCount;

    public void Look()
    {
        foreach (var build in match.Logic.BuildList)
        {
            var now = (build.GetIdentity(), build.MapProp.Key, build.strengthenId, build.toolId);
            if (_known.TryGetValue(build, out var before) && before != now)
            {
                if (before.Side != now.Item1)
                    Tell($"side {now.Item1} takes the {now.Key} {Place(build)} from {before.Side}");
                else if (before.Key != now.Key)
                    Tell($"side {now.Item1} makes a {now.Key} of the {before.Key} {Place(build)}");
                else if (before.Strengthen != now.strengthenId)
                    Tell($"side {now.Item1} strengthens the {now.Key} {Place(build)}");
                else
                    Tell($"side {now.Item1} installs {now.toolId} in the {now.Key} {Place(build)}");
            }
            _known[build] = now;
        }
        foreach (var unit in match.Logic.UnitList)
        {
            if (unit.UnitCategory == 1 && _machines.Add(unit))
                Tell($"side {unit.GetIdentity()} sends a {unit.MapProp.Key} from {unit.GetPosition()}");
        }

        if (match.Seconds < _nextCount)
            return;
        _nextCount = match.Seconds + interval;
        Tell(
            "      "
                + string.Join(
                    "   ",
                    match.Sides.Select(side =>
                        $"{side.id}{(side.live ? "" : "+")}: {side.buildList.Count} buildings, {side.GetNumber()} troops, level {side.level}, {side.gold} gold, items {string.Join(',', side.account.itemList)}"
                    )
                )
        );
    }

    /// <summary>Also every command of the computer players' graphs, with what it is about.</summary>
    public void TellThoughts()
    {
        foreach (var mind in match.Core.GetModule<GameAiModule>()!.scripts.Values.OfType<AiScriptTools.GraphScript>())
        {
            mind.Watch = (agent, node, exit) =>
            {
                if (node is CommandNode or March)
                {
                    Tell(
                        $"   side {agent.id}: {node.GetType().Name} {string.Join(' ', node.Inputs.Where(input => input.Name is not ("AiInfo" or "Core")).Select(input => Text(input.Any)))}"
                    );
                }
            };
        }
    }

    private static string Text(object? value) =>
        value switch
        {
            GameBuild build => $"{build.MapProp.Key}{build.GetPosition()}:{build.BattleProp.Health}",
            List<GameBuild> builds => string.Join('+', builds.Select(Text)),
            _ => $"{value}",
        };

    private static string Place(GameBuild build) => $"{build.GetPosition()}";

    private void Tell(string what) => Console.WriteLine($"{ComputerMatch.Clock(match.Seconds)} {what}");
}
