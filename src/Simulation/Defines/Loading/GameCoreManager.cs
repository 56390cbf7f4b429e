namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Kiv;

/// <summary>
/// Loads the definition tables at start-up and keeps them for the life of the process. Code outside a match reads rows
/// here, as well as the settings of the match being prepared or played.
/// </summary>
public sealed partial class GameCoreManager : GameManager, IDefineModule
{
    public static readonly GameCoreManager single = new();

    public global::Core.Core? Core { get; private set; }
    public DefineModule? DefineModule => GameDefineModule?.DefineModule;
    public GameDefineModule? GameDefineModule { get; private set; }

    public MapType MapType
    {
        get => CurrentMatch.Now.MapType;
        set => CurrentMatch.Now.MapType = value;
    }
    public AiMode AiMode
    {
        get => CurrentMatch.Now.AiMode;
        set => CurrentMatch.Now.AiMode = value;
    }
    public int RealId
    {
        get => CurrentMatch.Now.RealId;
        set => CurrentMatch.Now.RealId = value;
    }
    public string EndType
    {
        get => CurrentMatch.Now.EndType;
        set => CurrentMatch.Now.EndType = value;
    }
    public int TimeOut
    {
        get => CurrentMatch.Now.TimeOut;
        set => CurrentMatch.Now.TimeOut = value;
    }
    public int Difficulty
    {
        get => CurrentMatch.Now.Difficulty;
        set => CurrentMatch.Now.Difficulty = value;
    }
    public MapConfig? MapConfig
    {
        get => CurrentMatch.Now.MapConfig;
        set => CurrentMatch.Now.MapConfig = value;
    }

    public Dictionary<byte, Dictionary<string, int>>? TargetIdMap => DefineModule?.TargetIdMap;
    public Dictionary<byte, Dictionary<int, string>>? TargetKeyMap => DefineModule?.TargetKeyMap;

    public T? Get<T>(int id)
        where T : DefineBase => DefineModule?.Get<T>(id);

    public T? Get<T>(string key)
        where T : DefineBase => DefineModule?.Get<T>(key);

    public IReadOnlyList<T> GetAll<T>()
        where T : DefineBase => DefineModule?.GetAll<T>() ?? [];

    public bool Has<T>(int id)
        where T : DefineBase => DefineModule?.Has<T>(id) ?? false;

    public bool Has<T>(string key)
        where T : DefineBase => DefineModule?.Has<T>(key) ?? false;

    public void OnInit()
    {
        if (Core is not null)
            return;
        Core = new("");
        GameDefineModule = Core.RegisterModule(new GameDefineModule());
        Core.Initialize();
        LoadBundles();
    }

    public Task OnUpdate()
    {
        // The table modules do not use the frame time.
        Core?.Update(0);
        return Task.CompletedTask;
    }

    public void OnDestroy() { }
}
