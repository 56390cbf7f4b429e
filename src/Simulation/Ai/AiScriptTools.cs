namespace Kiv;

using System.Reflection;
using Core.Basics;
using Core.Defines;
using Flowgrid.Nodes;
using Game;
using Game.Basics;
using Hexmarch;
using Hexmarch.Flow;

/// <summary>The graph for each difficulty.</summary>
public sealed class AiScriptSettings
{
    public AiScriptItem[]? ScriptItems;
}

public sealed class AiScriptItem
{
    public AiMode mode;

    /// <summary>The name of a file in content/ai; null for players that do nothing.</summary>
    public string? script;
}

/// <summary>Loads the computer players' flow graphs from content/ai. See docs/ai.md.</summary>
public static class AiScriptTools
{
    private const string AgentVariable = "myAiInfo";
    private const string RandomVariable = "myRandom";
    private const string CoreVariable = "myCore";

    private static readonly Lock InitLock = new();
    private static readonly FlowVocabulary Vocabulary = MakeVocabulary();

    /// <summary>The parsed graphs, shared by the process. Each match builds its own nodes from them.</summary>
    private static readonly Dictionary<AiMode, FlowScript> sourceScripts = [];
    private static bool initialized;

    public static IReadOnlyCollection<AiMode> Modes => sourceScripts.Keys;

    /// <summary>Loads the graphs once per process. Without settings it tries again on the next call.</summary>
    public static void Init()
    {
        lock (InitLock)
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
                    PlatformLog.Error($"There is no graph ai/{item.script}.flow");
            }
        }
    }

    /// <summary>
    /// A new script for one match, because its nodes hold state. Null for a difficulty without a graph.
    /// </summary>
    public static IAiScript? GetScript(AiMode mode)
    {
        if (!sourceScripts.TryGetValue(mode, out var source))
            return null;
        List<FlowError> errors = [];
        var graph = new FlowGraph(source, Vocabulary, errors);
        // Logged also without debug logging: a player whose graph has lost lines only looks passive.
        foreach (var error in errors)
            PlatformLog.Error($"{error}");
        return new GraphScript(graph);
    }

    private static string? Find(string name) => BuiltIn.Load<TextAsset>($"ai/{name}.flow")?.Text;

    public static AiScriptSettings LoadSettings()
    {
        if (BuiltIn.Load<AiScriptSettings>(nameof(AiScriptSettings)) is { } settings)
            return settings;
        PlatformLog.Error("AiScriptSettings is not exist (Resources)");
        return new();
    }

    /// <summary>The nodes, variables and properties that graphs may use.</summary>
    public static FlowVocabulary MakeVocabulary()
    {
        var vocabulary = new FlowVocabulary
        {
            Defaults =
            {
                ["AiInfo"] = AgentVariable,
                ["Random"] = RandomVariable,
                ["Core"] = CoreVariable,
                ["Current"] = "Build",
            },
        };
        vocabulary.Settings.Add(typeof(List<MoveCheck.CheckInfo>), MoveCheck.ReadCheckInfos);
        return vocabulary
            .AddNodes(Assembly.GetExecutingAssembly(), typeof(Move).Namespace!)
            .AddVariable<AiInfo>(AgentVariable)
            .AddVariable<SeededRandom>(RandomVariable)
            .AddVariable<global::Core.Core>(CoreVariable)
            .AddProperty<AiInfo, List<Build>>("list", agent => agent.list)
            .AddProperty<AiInfo, int>("brain", agent => agent.brain)
            .AddProperty<AiInfo, int>("minutes", agent => agent.now / 60000)
            .AddProperty<AiInfo, int>("buildings", agent => agent.list.Count)
            .AddProperty<GameBuild, string>("key", build => build.MapProp.Key)
            .AddProperty<GameBuild, string>("family", build => build.ParentKey)
            .AddProperty<GameBuild, int>("level", build => build.ParentLevel)
            .AddProperty<GameBuild, int>("troops", build => build.Troops)
            .AddProperty<GameBuild, int>("capacity", build => build.Capacity)
            .AddProperty<GameBuild, bool>("threatened", build => build.IsThreatened);
    }

    /// <summary>Runs one graph for all computer players of its difficulty.</summary>
    public sealed class GraphScript(FlowGraph graph) : IAiScript
    {
        /// <summary>Called for every exit that a node takes.</summary>
        public Action<AiInfo, FlowNode, FlowOutput>? Watch { get; set; }

        public void Run(AiInfo agent, global::Core.Core core)
        {
            graph[AgentVariable] = agent;
            graph[RandomVariable] = core.RunRandom;
            graph[CoreVariable] = core;
            graph.Watch = Watch is null ? null : (node, exit) => Watch(agent, node, exit);
            graph.Run();
        }
    }
}
