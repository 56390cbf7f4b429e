namespace Game.AiScript;

using System.Globalization;
using Core;
using Core.Basics;
using Game.Basics;
using Kiv;

/// <summary>
/// A code agent: a computer player that runs only on the master of a room. At intervals it plans a round with a
/// strategy, a target and a troop share. Between plans it acts one step at a time. Every decision is a command for the
/// next frame, like a human player's.
/// </summary>
public sealed partial class AiGameScript : AiScriptBase
{
    private const int FirstThink = 3000;
    private const int FirstThinkSpread = 2001;
    private const int RetryThink = 5000;
    private const int StatsInterval = 30000;

    /// <summary>A building is not used again for this long after a command names it.</summary>
    private const float BUILD_COOLDOWN_TIME = 5000;

    /// <summary>With at most this many buildings, the first action comes early.</summary>
    private const int FewBuilds = 2,
        LongestFirstDelay = 1000;

    private AiDifficultyConfig _config = null!;
    private bool _initialized;

    // Run times in milliseconds.
    private float _nextThinkTime;
    private float _nextActionTime;
    private float _nextStatsLog;
    private int _remainingActions;

    private AiBehavior _currentStrategy;
    private GameBuild? _roundTarget;

    /// <summary>The share of a building's troops that this round sends.</summary>
    private float _roundPre;

    /// <summary>The own buildings that have acted in this round, and each building's cooldown end.</summary>
    private readonly HashSet<string> _usedBuilds = [];
    private readonly Dictionary<string, float> _buildCooldown = [];
    private readonly OrderedDictionary<GameAction, int> _actionStats = [];

    private GameLogicModule Logic => _core.GetModule<GameLogicModule>()!;
    private float Now => _core.RunTime;
    private IEnumerable<GameBuild> OwnBuilds => _aiInfo.list.OfType<GameBuild>();
    private IEnumerable<GameBuild> AliveBuilds => OwnBuilds.Where(build => !build.IsRuined);

    private static bool IsUnowned(Build build) => build.GetIdentity() == 0 || build.IsRuined;

    public override void Init(AiInfo aiInfo, Core core, AiContext? context)
    {
        base.Init(aiInfo, core, context);
        if (_initialized)
            return;
        _initialized = true;
        _config = AiDifficultyManager.GetAgentConfig(aiInfo, Logic.Map?.MapConfig);
        var wait = FirstThink + _ramdom.Next(0, FirstThinkSpread);
        _nextThinkTime = Now + wait;
        Log(
            "[AiGameScript] Init: id={0}, brain={1}, difficulty={2}, firstThinkIn={3}ms, thinkInterval={4}-{5}, vision={6}, minHealth={7:F2}, focus={8:F2}",
            aiInfo.id,
            aiInfo.brain,
            _config.difficulty,
            wait,
            _config.thinkInterval.X,
            _config.thinkInterval.Y,
            _config.visionRange,
            _config.minHealthPercent,
            _config.focusTendency
        );
    }

    public override void Execute()
    {
        if (_aiInfo is not { list.Count: > 0 })
        {
            Log("[AiGameScript] Execute skip: id={0}, list={1}", _aiInfo?.id ?? -1, _aiInfo?.list.Count ?? -1);
            return;
        }
        ProcessPriorityActions();
        if (_remainingActions > 0)
            Act();
        else if (_nextThinkTime <= Now && Think())
            Act();
    }

    /// <summary>Plans a round and sends its first troops. Returns false if the round was abandoned.</summary>
    private bool Think()
    {
        _currentStrategy = DecideStrategy();
        var alive = AliveBuilds.Count();
        _remainingActions = Math.Max(_config.GetRandomActionCount(_ramdom), alive);
        var delay = _config.GetRandomActionDelay(_ramdom);
        _nextActionTime = Now + (alive <= FewBuilds ? Math.Min(delay, LongestFirstDelay) : delay);
        _usedBuilds.Clear();
        _roundTarget = _currentStrategy switch
        {
            AiBehavior.Expansion => FindExpansionTarget(),
            AiBehavior.Attack => FindFocusTarget(),
            AiBehavior.Support => FindSupportTarget(),
            _ => null,
        };
        _roundPre = DecidePre();
        var attacked = _currentStrategy == AiBehavior.Attack ? _roundTarget : null;
        _context.SetAttackTarget(_aiInfo.id, _aiInfo.player, attacked);
        Log(
            "[AiGameScript] Think: id={0}, strategy={1}, actions={2}, target={3}, pre={4}",
            _aiInfo.id,
            _currentStrategy,
            _remainingActions,
            _roundTarget?.GetId() ?? "none",
            _roundPre
        );
        if (_roundTarget is null || Dispatch(_roundTarget) || _currentStrategy == AiBehavior.Expansion)
            return true;
        _remainingActions = 0;
        _nextThinkTime = Now + RetryThink;
        Log("[AiGameScript] Skip retry: id={0} next think in 5000ms", _aiInfo.id);
        return false;
    }

    private void Act()
    {
        if (_nextActionTime > Now)
            return;
        _remainingActions--;
        if (_ramdom.NextDouble() < _config.idleRate)
            return;
        // With an action for each building, those who have the most would wait the longest.
        if (!ExecuteOneAction())
            _remainingActions = 0;
        _nextActionTime = Now + _config.GetRandomActionDelay(_ramdom);
        if (_remainingActions <= 0)
            _nextThinkTime = Now + _config.GetRandomThinkInterval(_ramdom) * 1000;
    }

    /// <summary>Queues a command for the next frame. The agent is not told its result.</summary>
    private void SubmitAction(GameAction gameAction, params object?[] data)
    {
        Log("[AiGameScript] SubmitAction: id={0}, action={1}", _aiInfo.id, gameAction);
        _actionStats[gameAction] = _actionStats.GetValueOrDefault(gameAction) + 1;
        if (_nextStatsLog <= Now)
        {
            _nextStatsLog = Now + StatsInterval;
            Log(
                "[AiGameScript.Stats] id={0} brain={1}({2}) actions: {3}",
                _aiInfo.id,
                _aiInfo.brain,
                _config.difficulty,
                string.Join(", ", _actionStats.Select(entry => $"{entry.Key}={entry.Value}"))
            );
        }
        if (data is [var first, ..])
        {
            foreach (var named in first as object?[] ?? [first])
                _buildCooldown[Convert.ToString(named, CultureInfo.InvariantCulture) ?? ""] = Now + BUILD_COOLDOWN_TIME;
        }

        _core.GetModule<FrameModule>()!.AddAction(new PlayerAction(_aiInfo.id, gameAction, data).ToObject());
    }

    private static void Log(string text, params object?[] values) => LogTools.Process(text, values);
}
