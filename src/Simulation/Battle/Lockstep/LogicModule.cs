namespace Core;

using Hexmarch;

/// <summary>
/// The rules of a match as the frame module sees them: it applies commands and makes one step a frame.
/// </summary>
public abstract class LogicModule : ModuleBase
{
    [Inject]
    protected FrameModule? _frameModule;

    public override string Key => "Logic";
    public override int Priority => 6;

    /// <summary>One step of the match, after the frame's commands.</summary>
    public abstract void Play();

    /// <summary>Applies a command; empty when it worked, else what the player reads.</summary>
    public abstract string HandleAction(object?[] data);

    public int CurrentFrame => _frameModule?.CurrentFrame ?? 0;
    public int GameTime => _frameModule?.GameTime ?? 0;
    public int FrameTime => _frameModule?.FrameTime ?? 200;

    /// <summary>The random generator of the frame being played.</summary>
    public SeededRandom GameRandom => _frameModule?.GameRandom!;

    public override void OnInit() => _frameModule?.SetLogicModule(this);

    public override void OnDestroy() => _frameModule?.SetLogicModule(null);
}
