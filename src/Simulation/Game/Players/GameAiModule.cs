namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>
/// The script of all computer players of one difficulty. Its commands apply at once, inside the frame.
/// </summary>
public interface IAiScript
{
    void Run(AiInfo agent, global::Core.Core core);
}

/// <summary>
/// Computer players that every peer runs inside the frame with the frame's random generator. All peers make the same
/// decisions, so nothing is sent or recorded.
/// </summary>
public sealed class GameAiModule : GameAgents
{
    /// <summary>
    /// This match's own scripts, which may keep state between turns. A player without one does nothing.
    /// </summary>
    public readonly Dictionary<AiMode, IAiScript> scripts = [];

    public override void OnInit()
    {
        base.OnInit();
        scripts.Clear();
        AiScriptTools.Init();
        foreach (var mode in AiScriptTools.Modes)
            scripts.Add(mode, AiScriptTools.GetScript(mode)!);
    }

    public override void CreateAgent(int id, int brain, GamePlayer player, AiMode mode) =>
        AddAgent(
            new()
            {
                id = id,
                free = true,
                brain = brain,
                mode = mode,
                player = player,
            }
        );

    public override void Handle() => HandleNext();

    public override void ExecuteAgent(AiInfo agent)
    {
        agent.now = Core.RunTime;
        scripts.GetValueOrDefault(agent.mode)?.Run(agent, Core);
    }
}
