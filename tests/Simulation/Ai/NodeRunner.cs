/*
 * Compiles a few script steps into a flow graph and reports as text which way each node went, so
 * that a test can compare one string. The constructor builds the graph and sets what stays the
 * same; each Ask then sets the time and the building and runs it. The Watch callback fills the
 * shared list during the run. Whatever a run changes in the match or the agent is still there for
 * the next Ask.
 */
namespace Hexmarch.Tests;

using System.Globalization;
using global::Game;
using global::Game.Basics;
using Hexmarch.Flow;
using Kiv;

/// <summary>Runs nodes for one building and records the exits that they take, with their outputs.</summary>
public sealed class NodeRunner
{
    private readonly Match _match;
    private readonly List<string> _taken = [];
    private readonly FlowGraph _graph;

    /// <param name="steps">The steps of a graph below "start".</param>
    public NodeRunner(Match match, GamePlayer side, string steps, int brain = 50)
    {
        _match = match;
        Agent = new()
        {
            id = side.id,
            brain = brain,
            player = side,
        };
        // Copies the list as it is now: a building that the side gains later is not added here.
        Agent.list.AddRange(side.buildList);
        var errors = new List<FlowError>();
        var vocabulary = AiScriptTools.MakeVocabulary().AddVariable<GameBuild>("Build").AddVariable<int>("Index");
        // Indents each step below the label: "A\nB" becomes "start\n    A\n    B".
        _graph = new(new("test", $"start\n    {steps.ReplaceLineEndings("\n    ")}"), vocabulary, errors)
        {
            Watch = (node, exit) => _taken.Add(Describe(node, exit)),
        };
        // A mistake in the steps fails here and not as a puzzling answer from Ask.
        Assert.Empty(errors);
        _graph["myAiInfo"] = Agent;
        _graph["myCore"] = match.Core;
        _graph["myRandom"] = FrameRandom;
    }

    public AiInfo Agent { get; }
    /// <summary>
    /// The fixed seed makes runs repeatable. Ask does not seed it again.
    /// </summary>
    public SeededRandom FrameRandom { get; } = new(5);

    /// <summary>Returns a text such as "Find (3, 4) 0.4; UnFind (5, 4) 0.4".</summary>
    public string Ask(GameBuild build, int time = 0)
    {
        Agent.now = time;
        _match.Core.SetRunRandom(FrameRandom);
        _taken.Clear();
        _graph["Build"] = build;
        _graph.Run();
        return string.Join("; ", _taken);
    }

    /// <summary>
    /// The exit's name comes first, then the values with at most three decimals, whatever the
    /// machine's culture. A null shows as "-".
    /// </summary>
    private static string Describe(FlowNode node, FlowOutput exit) =>
        string.Join(
            ' ',
            node.Values.Where(value => value.Key is not ("AiInfo" or "Build" or "Current"))
                .Select(value =>
                    value.Value.Any switch
                    {
                        GameBuild found => found.GetPosition().ToString(),
                        float share => share.ToString("0.###", CultureInfo.InvariantCulture),
                        null => "-",
                        var other => other.ToString(),
                    }
                )
                .Prepend(exit.Name)
        );
}
