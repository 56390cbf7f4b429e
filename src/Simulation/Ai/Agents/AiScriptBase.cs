namespace Game.AiScript;

using Hexmarch;

/// <summary>
/// Thinks for one computer player on the master alone. Its decisions leave as commands for the next frame, so that the
/// other peers need not run it, and its random numbers need not be deterministic.
/// </summary>
public abstract class AiScriptBase
{
    protected AiInfo _aiInfo = null!;
    protected global::Core.Core _core = null!;
    protected AiContext _context = new();
    protected SeededRandom _ramdom = null!;

    public SeededRandom GetRandom() => _ramdom;

    public void SetRandom(SeededRandom random) => _ramdom = random;

    /// <summary>Before every turn.</summary>
    public virtual void Init(AiInfo aiInfo, global::Core.Core core, AiContext? context)
    {
        _aiInfo = aiInfo;
        _core = core;
        _context = context ?? _context;
    }

    /// <summary>One turn.</summary>
    public abstract void Execute();
}
