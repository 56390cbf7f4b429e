namespace Core;

using Hexmarch;

/// <summary>The base of a match's rule engine: it applies commands and runs one step per frame.</summary>
public abstract class LogicModule : ModuleBase
{
    [Inject]
    protected FrameModule? _frameModule;

    public override string Key => "Logic";
    public override int Priority => 6;

    /// <summary>One step of the match, after the frame's commands.</summary>
    public abstract void Play();

    /// <summary>Applies a command. Returns an empty text on success, otherwise the message for the player.</summary>
    public abstract string HandleAction(object?[] data);

    public int CurrentFrame => _frameModule?.CurrentFrame ?? 0;
    public int GameTime => _frameModule?.GameTime ?? 0;
    public int FrameTime => _frameModule?.FrameTime ?? 200;

    /// <summary>The random generator of the frame being played.</summary>
    public SeededRandom GameRandom => _frameModule?.GameRandom!;

    public override void OnInit() => _frameModule?.SetLogicModule(this);

    public override void OnDestroy() => _frameModule?.SetLogicModule(null);
}
