namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Hexmarch;
using MessagePack;

/// <summary>
/// The game's tables on top of the core's, and the one way in which rules reach a row. Matches share the instance that was
/// loaded at start; a replay that brings its own tables has its own.
/// </summary>
public sealed partial class GameDefineModule : ModuleBase, IDefineModule
{
    private const int ShortestTable = 10;

    [Inject] private DefineModule? _defineModule;

    public override string Key => "GameDefine";
    public override int Priority => 25;

    public DefineModule? DefineModule => _defineModule;
    public Dictionary<byte, Dictionary<string, int>>? TargetIdMap => _defineModule?.TargetIdMap;
    public Dictionary<byte, Dictionary<int, string>>? TargetKeyMap => _defineModule?.TargetKeyMap;

    public override void OnInit() => _defineModule?.SetKeyGenerator<DefineElement>(row => $"{row.Type}-{row.Key}");

    public override void OnDestroy() => _defineModule = null;

    /// <summary>Reads one table file. Tables of the core's rows mean nothing here: every file is handed to both modules.</summary>
    public void LoadResource(string name, byte[]? data)
    {
        var rows = data is null ? null : MessagePackSerializer.Deserialize<object?[]?>(data);
        if (data is not { Length: >= ShortestTable } || rows is not { Length: > 0 })
            PlatformLog.Error($"[DefineLoad-Game] {name}: 数据异常 size={data?.Length ?? -1} rows={rows?.Length ?? -1}");

        switch (name.Replace(".bytes", ""))
        {
            case "buildTemplate": Register<DefineBuildTemplate>(rows); break;
            case "areaTemplate": Register<DefineAreaTemplate>(rows); break;
            case "unitTemplate": Register<DefineUnitTemplate>(rows); break;
            case "unitTemplateGroup": Register<DefineUnitTemplateGroup>(rows); break;
            case "itemTemplate": Register<DefineItemTemplate>(rows); break;
            case "element": Register<DefineElement>(rows); break;
            case "tool": Register<Tool>(rows); break;
            case "card": Register<Card>(rows); break;
            case "trick": Register<Trick>(rows); break;
            case "character": Register<Character>(rows); break;
            case "hero": Register<Hero>(rows); break;
            case "strengthen": Register<Strengthen>(rows); break;
            case "prop": Register<Prop>(rows); break;
            case "singleMap": Register<SingleMap>(rows); break;
            case "matchMap": Register<MatchMapDefine>(rows); break;
            case "challengeMap": Register<ChallengeMap>(rows); break;
            case "endlessMap": Register<EndlessMap>(rows); break;
            case "pvpMap": Register<PVPMap>(rows); break;
            case "taskNew": Register<NewTask>(rows); break;
            case "taskDaily": Register<DailyTask>(rows); break;
            case "achievement": Register<DefineAchievement>(rows); break;
            case "trophyUnlock": Register<TrophyUnlockDefine>(rows); break;
            // One record made of the whole table.
            case "config": Register<Config>([rows ?? []]); break;
        }
    }

    public void Register<T>(object?[]? dataArray) where T : DefineBase, new() => _defineModule?.Register<T>(dataArray);
    public void SetAttrs(object?[]? arr) => _defineModule?.SetAttrs(arr);
    public void Clear() => _defineModule?.Clear();

    public T? Get<T>(int id) where T : DefineBase => _defineModule?.Get<T>(id);
    public T? Get<T>(string key) where T : DefineBase => _defineModule?.Get<T>(key);
    public IReadOnlyList<T> GetAll<T>() where T : DefineBase => _defineModule?.GetAll<T>() ?? [];
    public bool Has<T>(int id) where T : DefineBase => _defineModule?.Has<T>(id) ?? false;
    public bool Has<T>(string key) where T : DefineBase => _defineModule?.Has<T>(key) ?? false;

    /// <summary>For this match, until it ends; the first one with a key stays.</summary>
    public void AddCustomBuild(BuildDefine? build)
    {
        if (build is not null) CurrentMatch.Now.CustomBuilds.TryAdd(build.Key, build);
    }

    public bool HasCustomBuild(string key) => CurrentMatch.Now.CustomBuilds.ContainsKey(key);
    public BuildDefine? GetCustomBuild(string key) => CurrentMatch.Now.CustomBuilds.GetValueOrDefault(key);
    public void ClearCustomBuilds() => CurrentMatch.Now.CustomBuilds.Clear();
}
