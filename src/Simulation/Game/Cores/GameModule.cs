/*
 * Gathers the modules of one match behind read-only properties, through which GameCore reaches
 * frames, roads, rules and rendering. Injection fills the fields, not a constructor, so the
 * properties are usable only once the module is registered with a core. A smaller module offers
 * the road graph alone.
 */
namespace Game;

using Core;

/// <summary>References all modules of a match, so that registering it registers them too.</summary>
public class GameModule : ModuleBase
{
    [Inject]
    private FrameModule _frameModule = null!;

    [Inject]
    private AreaModule _areaModule = null!;

    [Inject]
    private RoadModule _roadModule = null!;

    [Inject]
    private RecordModule _recordModule = null!;

    [Inject]
    private CenterModule _centerModule = null!;

    [Inject]
    private GameLogicModule _gameLogicModule = null!;

    [Inject]
    private EventModule _eventModule = null!;

    [Inject]
    private RenderLocalModule _renderLocalModule = null!;

    [Inject]
    private RenderOnlineModule _renderOnlineModule = null!;

    public override string Key => "Game";
    public override int Priority => 100;

    public FrameModule FrameModule => _frameModule;
    public AreaModule AreaModule => _areaModule;
    public RoadModule RoadModule => _roadModule;
    public RecordModule RecordModule => _recordModule;
    public CenterModule CenterModule => _centerModule;
    public GameLogicModule GameLogicModule => _gameLogicModule;
    public EventModule EventModule => _eventModule;
    public RenderLocalModule RenderLocalModule => _renderLocalModule;
    public RenderOnlineModule RenderOnlineModule => _renderOnlineModule;

    /// <summary>
    /// Work that OnMain queued from other threads runs here, at the next update. Under a core that
    /// is not a GameCore the cast gives null and nothing runs.
    /// </summary>
    public override void OnUpdate(float deltaTime) => (Core as GameCore)?.RunTasks();

    /// <summary>
    /// Has no guard against a second run; GameCore.Ready keeps that with _isReady. Roads are split
    /// at buildings here, so SaveSetUp must export them first.
    /// </summary>
    public void Ready() => _gameLogicModule.Ready();

    /// <summary>Applies a computer player's command at once, inside the frame. The result is discarded.</summary>
    public void AiHandleGameAction(AiInfo ai, GameAction code, object?[]? data) =>
        _gameLogicModule.HandleGameAction(new(ai.id, code, data));
}

/// <summary>Gives the map editor a road graph without a match.</summary>
public class CreateModule : ModuleBase
{
    [Inject]
    private RoadModule _roadModule = null!;

    public override string Key => "Create";
    public override int Priority => 100;

    /// <summary>
    /// Null until injection has filled the field.
    /// </summary>
    public RoadModule RoadModule => _roadModule;
}
