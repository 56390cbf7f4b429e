namespace Game;

using Core.Defines;
using Game.AiScript;
using Game.Basics;
using Hexmarch;

/// <summary>Computer players that only the master runs; the others learn their commands from the frames.</summary>
public sealed class ServerAiModule : GameAgents
{
    private readonly Dictionary<int, AiScriptBase> _scriptCache = [];

    /// <summary>This peer runs them.</summary>
    public bool master;

    /// <summary>Makes the script of a new computer player.</summary>
    public Func<AiScriptBase> makeScript = () => new AiGameScript();

    public AiContext Context { get; private set; } = new();
    public SeededRandom random = null!;

    public override string Key => "ServerAi";
    public override int Priority => 21;

    public override void OnInit()
    {
        base.OnInit();
        random = SeededRandom.Unshared();
        ResetScripts();
    }

    public override void OnDestroy()
    {
        base.OnDestroy();
        ResetScripts();
    }

    /// <summary>
    /// A restarted match has the same player ids but a new world and clock, so scripts and context are dropped.
    /// </summary>
    private void ResetScripts()
    {
        _scriptCache.Clear();
        Context = new();
    }

    /// <summary>Draws the strength from the match's generator, on every peer, master or not.</summary>
    public override void CreateAgent(int id, int brain, GamePlayer player, AiMode mode)
    {
        var frameRandom = Core.RunRandom;
        var strength = mode switch
        {
            AiMode.Easy => frameRandom.Next(10, 45),
            AiMode.Normal => frameRandom.Next(45, 70),
            AiMode.Hard => frameRandom.Next(65, 90),
            AiMode.Hell => frameRandom.Next(85, 100),
            _ => brain,
        };
        CreateAgent(id, strength, player);
    }

    public void CreateAgent(int id, int brain, GamePlayer player)
    {
        var agent = new AiInfo
        {
            id = id,
            free = true,
            brain = brain,
            player = player,
        };
        agent.list.AddRange(player.buildList);
        AddAgent(agent);
    }

    public override void Handle()
    {
        if (master)
            HandleNext();
    }

    public override void ExecuteAgent(AiInfo agent)
    {
        if (!_scriptCache.TryGetValue(agent.id, out var script))
        {
            script = makeScript();
            _scriptCache[agent.id] = script;
        }
        script.SetRandom(random);
        script.Init(agent, Core, Context);
        script.Execute();
    }
}
