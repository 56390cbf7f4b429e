namespace Game;

using Core;
using Core.Defines;
using Game.Defines;
using Kiv;

/// <summary>The callbacks of a replay. All run on the main thread.</summary>
public interface PlayRecordCoreCallback
{
    void OnMapStart();
    void OnMapEnd();

    /// <summary>The length of the record in milliseconds.</summary>
    void OnAllTime(int time);
}

/// <summary>
/// Replays a recorded match: it builds the same world and feeds each frame its recorded commands. A record of an older
/// game version can be played with that version's tables.
/// </summary>
public sealed class PlayRecordCore() : GameCore("PlayBack"), FrameHandle
{
    private PlayRecordCoreCallback? _callback;
    private IReadOnlyDictionary<string, byte[]>? _versionData;
    private GameDefineModule? _recordDefineModule;
    private GameAiModule _gameAiModule = null!;

    private FrameModule Frames => GameModule.FrameModule;
    private RecordModule Record => GameModule.RecordModule;

    public void SetCallback(PlayRecordCoreCallback? callback) => _callback = callback;

    /// <summary>The record's tables by file name. Call before <see cref="GameCore.Init"/>.</summary>
    public void SetVersionData(IReadOnlyDictionary<string, byte[]>? data) => _versionData = data;

    protected override void OnInit() => _gameAiModule = RegisterModule(new GameAiModule());

    protected override void OnPostInit() => Logic.SetAiModule(_gameAiModule);

    protected override void SetPlayer() => SetPlayer(UserId);

    protected override void RegisterDefineModule()
    {
        if (_versionData is null)
            base.RegisterDefineModule();
        else
            _recordDefineModule = RegisterModule(new GameDefineModule());
    }

    protected override void PostInitDefineModule()
    {
        if (_recordDefineModule is not { } tables)
            return;
        foreach (var (file, data) in _versionData!)
        {
            var name = file.Replace(".bytes", "");
            tables.DefineModule?.LoadResource(name, data);
            tables.LoadResource(name, data);
        }
    }

    public void LoadRecord(object?[] data)
    {
        Record.Load(data);
        _callback?.OnAllTime(Record.Count() * Frames.FrameTime);
    }

    public void StartRender(bool thread, CoreMapHandle? transfer)
    {
        Frames.Set(this);
        // Each frame reads its commands when it is played, however far ahead the clock is.
        Frames.Replayed = Record;
        if (thread)
            Frames.OpenThread();
        Logic.SetTransfer(transfer);
    }

    public void MapStart()
    {
        LogTools.Process("MapStart");
        Frames.StartFrame();
        _callback?.OnMapStart();
    }

    public void MapEnd()
    {
        LogTools.Process("MapEnd");
        Frames.EndFrame();
        OnMain(() => _callback?.OnMapEnd());
    }

    public void Frame(int frame, object?[] data) { }

    public void FrameFinish(int frame)
    {
        if (!Record.HasFrame(frame + 1))
            MapEnd();
    }

    public void HandleAction(object?[] data, Action<string>? result) { }

    public void HandleResult(object?[] data, string result) { }

    /// <summary>
    /// Resets the replay to an empty world. The caller builds the world again, then calls <see cref="MapStart"/>.
    /// </summary>
    public void PlayRestart(CoreMapHandle? bigTransfer, CoreMapHandle? logicTransfer)
    {
        EmptyWorld(bigTransfer);
        ResetWorld();
        Logic.SetTransfer(logicTransfer);
    }

    /// <summary>Seeks forwards or backwards to a game time and continues from there.</summary>
    public void PlayWithTime(int time, CoreMapHandle? bigTransfer, CoreMapHandle? logicTransfer)
    {
        EmptyWorld(bigTransfer);
        RebuildWorld();
        var target = Math.Clamp(time / Frames.FrameTime, 0, Math.Max(0, Record.Count() - 1));
        for (var frame = 0; frame <= target; frame++)
            Frames.AdvanceFrameDirectly(frame, frame == 0 ? [] : Record.GetFrame(frame));

        Logic.SetTransfer(bigTransfer);
        Logic.Refresh();
        Logic.SetTransfer(logicTransfer);
        if (Record.HasFrame(target + 1))
            Frames.ContinueFrame();
        else
            MapEnd();
    }
}
