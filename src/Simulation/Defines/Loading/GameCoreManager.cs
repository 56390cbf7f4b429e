namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Kiv;

/// <summary>
/// Loads the definition tables at start-up and keeps them for the life of the process. Code outside a match reads their
/// rows here.
/// </summary>
public sealed partial class GameCoreManager : GameManager, IDefineModule
{
    public static readonly GameCoreManager single = new();

    public global::Core.Core? Core { get; private set; }
    public DefineModule? DefineModule => GameDefineModule?.DefineModule;
    public GameDefineModule? GameDefineModule { get; private set; }

    // The settings of the match that is being prepared, or played on this screen. The rules ask the match's own map.
    public MapType MapType { get; set; }
    public AiMode AiMode { get; set; }

    /// <summary>The id of the map being played.</summary>
    public int RealId { get; set; }
    public string EndType { get; set; } = "";
    public int TimeOut { get; set; }
    public int Difficulty { get; set; }
    public MapConfig? MapConfig { get; set; }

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
