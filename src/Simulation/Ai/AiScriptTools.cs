namespace Kiv;

using System.Reflection;
using Core.Basics;
using Core.Defines;
using Flowgrid.Nodes;
using Game;
using Game.Basics;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>Which graph thinks for which difficulty.</summary>
public sealed class AiScriptSettings
{
    public AiScriptItem[]? ScriptItems;
}

public sealed class AiScriptItem
{
    public AiMode mode;

    /// <summary>The name of a file in content/ai; none for players that do nothing.</summary>
    public string? script;
}

/// <summary>The scripts of computer players: graphs that are written in content/ai. docs/ai.md tells how.</summary>
public static class AiScriptTools
{
    private const string Agent = "myAiInfo";
    private const string RandomVariable = "myRandom";
    private const string Match = "myCore";

    private static readonly Lock Guard = new();
    private static readonly FlowWords Words = MakeWords();

    /// <summary>
    /// As they were read. Rooms of one process share them, and each match builds its own graphs from them.
    /// </summary>
    private static readonly Dictionary<AiMode, FlowScript> sourceScripts = [];
    private static bool initialized;

    public static IReadOnlyCollection<AiMode> Modes => sourceScripts.Keys;

    /// <summary>Reads the graphs, once for the whole run.</summary>
    public static void Init()
    {
        lock (Guard)
        {
            if (initialized)
                return;
            foreach (var item in LoadSettings().ScriptItems ?? [])
            {
                initialized = true;
                if (item.script is null)
                    continue;
                if (Find(item.script) is { } text)
                    sourceScripts[item.mode] = new(item.script, text, Find);
                else
                    LogTools.Error("There is no graph ai/{0}.flow", [item.script]);
            }
        }
    }

    /// <summary>
    /// A new script, for one match: its nodes remember things. None for a difficulty without a graph.
    /// </summary>
    public static IAiScript? GetScript(AiMode mode)
    {
        if (!sourceScripts.TryGetValue(mode, out var source))
            return null;
        List<FlowError> errors = [];
        var graph = new FlowGraph(source, Words, errors);
        foreach (var error in errors)
            LogTools.Error("{0}", [error]);
        return new Mind(graph);
    }

    private static string? Find(string name) => BuiltIn.Load<TextAsset>($"ai/{name}.flow")?.Text;

    public static AiScriptSettings LoadSettings()
    {
        if (BuiltIn.Load<AiScriptSettings>(nameof(AiScriptSettings)) is { } settings)
            return settings;
        LogTools.Error("AiScriptSettings is not exist (Resources)");
        return new();
    }

    /// <summary>What graphs may speak of.</summary>
    public static FlowWords MakeWords()
    {
        var words = new FlowWords
        {
            Usual =
            {
                ["AiInfo"] = Agent,
                ["Random"] = RandomVariable,
                ["Core"] = Match,
                ["Current"] = "Build",
            },
        };
        words.Settings.Add(typeof(List<MoveCheck.CheckInfo>), MoveCheck.ReadCheckInfos);
        return words
            .KnowNodes(Assembly.GetExecutingAssembly(), typeof(Move).Namespace!)
            .KnowVariable<AiInfo>(Agent)
            .KnowVariable<SeededRandom>(RandomVariable)
            .KnowVariable<global::Core.Core>(Match)
            .Know<AiInfo, List<Build>>("list", agent => agent.list)
            .Know<AiInfo, int>("brain", agent => agent.brain)
            .Know<AiInfo, int>("minutes", agent => agent.now / 60000)
            .Know<AiInfo, int>("buildings", agent => agent.list.Count)
            .Know<GameBuild, string>("key", build => build.MapProp.Key)
            .Know<GameBuild, string>("family", build => build.ParentKey)
            .Know<GameBuild, int>("level", build => build.ParentLevel)
            .Know<GameBuild, int>("troops", build => build.Troops)
            .Know<GameBuild, int>("room", build => build.Room)
            .Know<GameBuild, bool>("threatened", build => build.IsThreatened);
    }

    /// <summary>A graph that thinks for all computer players of its difficulty, one after the other.</summary>
    public sealed class Mind(FlowGraph graph) : IAiScript
    {
        /// <summary>Hears of every exit that a node takes for a player.</summary>
        public Action<AiInfo, FlowNode, FlowOutput>? Watch { get; set; }

        public void Run(AiInfo agent, global::Core.Core core)
        {
            graph[Agent] = agent;
            graph[RandomVariable] = core.RunRandom;
            graph[Match] = core;
            graph.Watch = Watch is null ? null : (node, exit) => Watch(agent, node, exit);
            graph.Run();
        }
    }
}
