namespace Core;

using Hexmarch;

/// <summary>A computer player's agent. Only agents with <see cref="free"/> set take part.</summary>
public abstract class AiAgentBase
{
    public int id;
    public bool free;
}

/// <summary>
/// The computer players of a match, run in round-robin order, one per logic step. Destroyed agents stay in the list, so
/// that the others keep their positions.
/// </summary>
public abstract class AiModule<T> : ModuleBase
    where T : AiAgentBase
{
    private readonly Dictionary<int, int> _idToIndex = [];
    private readonly List<T> _agents = [];
    private int _handleIndex = -1;

    public override string Key => "Ai";
    public override int Priority => 20;

    /// <summary>Called for every agent that was run, with the core's random generator.</summary>
    public Action<T, SeededRandom>? OnHandleAgent { get; set; }

    public List<T> aiList => _agents;

    public IReadOnlyList<T> GetAllAgents() => _agents;

    public List<T> GetActiveAgents() => _agents.FindAll(agent => agent.free);

    public int AgentCount => _agents.Count;
    public int ActiveCount => _agents.Count(agent => agent.free);

    public override void OnInit() => Clear();

    public override void OnDestroy() => Clear();

    /// <summary>Used when a replay restarts.</summary>
    public void Restart() => OnInit();

    public virtual void Clear()
    {
        _handleIndex = -1;
        _idToIndex.Clear();
        foreach (var agent in _agents)
            agent.free = false;
    }

    public void AddAgent(T agent)
    {
        _idToIndex[agent.id] = _agents.Count;
        _agents.Add(agent);
    }

    public T? GetAgent(int id) => _idToIndex.TryGetValue(id, out var index) ? _agents[index] : null;

    public virtual void DestroyAgent(int id)
    {
        if (GetAgent(id) is { } agent)
            agent.free = false;
    }

    /// <summary>Runs one turn of an agent.</summary>
    public abstract void ExecuteAgent(T agent);

    /// <summary>Runs the next active agent in round-robin order.</summary>
    public T? HandleNext()
    {
        for (var visited = 0; visited < _agents.Count; visited++)
        {
            _handleIndex = (_handleIndex + 1) % _agents.Count;
            var agent = _agents[_handleIndex];
            if (!agent.free)
                continue;
            Run(agent);
            return agent;
        }
        return null;
    }

    public void HandleAll()
    {
        for (var i = 0; i < _agents.Count; i++)
        {
            if (_agents[i].free)
                Run(_agents[i]);
        }
    }

    public void Handle(int agentId)
    {
        if (GetAgent(agentId) is { free: true } agent)
            Run(agent);
    }

    private void Run(T agent)
    {
        ExecuteAgent(agent);
        OnHandleAgent?.Invoke(agent, Core.RunRandom);
    }
}
