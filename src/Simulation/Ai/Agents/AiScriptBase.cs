namespace Game.AiScript;

using Hexmarch;

/// <summary>
/// The base of code agents. Only the master runs one, and its decisions travel as commands, so its random numbers need
/// not be deterministic.
/// </summary>
public abstract class AiScriptBase
{
    protected AiInfo _aiInfo = null!;
    protected global::Core.Core _core = null!;
    protected AiContext _context = new();
    protected SeededRandom _ramdom = null!;

    public SeededRandom GetRandom() => _ramdom;

    public void SetRandom(SeededRandom random) => _ramdom = random;

    /// <summary>Called before every turn.</summary>
    public virtual void Init(AiInfo aiInfo, global::Core.Core core, AiContext? context)
    {
        _aiInfo = aiInfo;
        _core = core;
        _context = context ?? _context;
    }

    /// <summary>Runs one turn.</summary>
    public abstract void Execute();
}
