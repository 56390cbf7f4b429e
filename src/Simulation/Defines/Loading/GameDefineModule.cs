/*
 * Registers the rows of the game's table files with the injected DefineModule and forwards
 * look-ups to it. LoadResource picks the row type by table name; the rows themselves are kept in
 * the DefineModule, together with the core's. Without that module, registrations do nothing and
 * look-ups give null, false or an empty list, so calls before injection or after OnDestroy do not
 * throw for lack of it.
 */
namespace Game.Defines;

using global::Core;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Adds the game's tables to the core's, and is the rules' access to all rows. Matches share the instance loaded at
/// start-up; a replay with its own tables has its own instance.
/// </summary>
public sealed partial class GameDefineModule : ModuleBase, IDefineModule
{
    /// <summary>
    /// Null until the core injects it, and again after OnDestroy.
    /// </summary>
    [Inject]
    private DefineModule? _defineModule;

    public override string Key => "GameDefine";
    public override int Priority => 25;

    public DefineModule? DefineModule => _defineModule;
    public Dictionary<byte, Dictionary<string, int>>? TargetIdMap => _defineModule?.TargetIdMap;
    public Dictionary<byte, Dictionary<int, string>>? TargetKeyMap => _defineModule?.TargetKeyMap;

    /// <summary>
    /// Elements are keyed by type and key together, so type A with key B is found as "A-B".
    /// GameCoreManager initialises the core before it loads the bundles, so that this is in place
    /// when the element rows arrive.
    /// </summary>
    public override void OnInit() => _defineModule?.SetKeyGenerator<DefineElement>(row => $"{row.Type}-{row.Key}");

    /// <summary>
    /// Drops only the reference; the rows are not cleared here.
    /// </summary>
    public override void OnDestroy() => _defineModule = null;

    /// <summary>Loads one table file. The core's tables are ignored: every file is passed to both modules.</summary>
    public void LoadResource(string name, byte[]? data)
    {
        var file = new TableFile("DefineLoad-Game", name, data);
        // Both "hero" and "hero.bytes" match. The names are the table names of
        // GameCoreManager.Tables, not the file names: "mapSingle" arrives here as "singleMap". A
        // name without a case, such as "skill", registers nothing and logs nothing, so a new game
        // table needs an entry there and a case here.
        switch (name.Replace(".bytes", ""))
        {
            case "buildTemplate":
                Register<DefineBuildTemplate>(file.Rows());
                break;
            case "areaTemplate":
                Register<DefineAreaTemplate>(file.Rows());
                break;
            case "unitTemplate":
                Register<DefineUnitTemplate>(file.Rows());
                break;
            case "unitTemplateGroup":
                Register<DefineUnitTemplateGroup>(file.Rows());
                break;
            case "itemTemplate":
                Register<DefineItemTemplate>(file.Rows());
                break;
            case "element":
                Register<DefineElement>(file.Rows());
                break;
            case "tool":
                Register<Tool>(file.Rows());
                break;
            case "card":
                Register<Card>(file.Rows());
                break;
            case "trick":
                Register<Trick>(file.Rows());
                break;
            case "character":
                Register<Character>(file.Rows());
                break;
            case "hero":
                Register<Hero>(file.Rows());
                break;
            case "strengthen":
                Register<Strengthen>(file.Rows());
                break;
            case "prop":
                Register<Prop>(file.Rows());
                break;
            case "singleMap":
                Register<SingleMap>(file.Rows());
                break;
            case "matchMap":
                Register<MatchMapDefine>(file.Rows());
                break;
            case "challengeMap":
                Register<ChallengeMap>(file.Rows());
                break;
            case "endlessMap":
                Register<EndlessMap>(file.Rows());
                break;
            case "pvpMap":
                Register<PVPMap>(file.Rows());
                break;
            case "taskNew":
                Register<NewTask>(file.Rows());
                break;
            case "taskDaily":
                Register<DailyTask>(file.Rows());
                break;
            case "achievement":
                Register<DefineAchievement>(file.Rows());
                break;
            case "trophyUnlock":
                Register<TrophyUnlockDefine>(file.Rows());
                break;
            // One record made of the whole table.
            case "config":
                // Register takes an array of rows, so the outer brackets pass the whole table as
                // one row. If Rows gives null, one empty row is registered instead.
                Register<Config>([file.Rows() ?? []]);
                break;
        }
    }

    public void Register<T>(object?[]? dataArray)
        where T : DefineBase, new() => _defineModule?.Register<T>(dataArray);

    public void SetAttrs(object?[]? arr) => _defineModule?.SetAttrs(arr);

    /// <summary>
    /// Acts on the DefineModule, so it affects everyone who shares that module, not just this
    /// class.
    /// </summary>
    public void Clear() => _defineModule?.Clear();

    public T? Get<T>(int id)
        where T : DefineBase => _defineModule?.Get<T>(id);

    public T? Get<T>(string key)
        where T : DefineBase => _defineModule?.Get<T>(key);

    /// <summary>
    /// Without a module the list is empty, so callers can loop over it without a null check.
    /// </summary>
    public IReadOnlyList<T> GetAll<T>()
        where T : DefineBase => _defineModule?.GetAll<T>() ?? [];

    public bool Has<T>(int id)
        where T : DefineBase => _defineModule?.Has<T>(id) ?? false;

    public bool Has<T>(string key)
        where T : DefineBase => _defineModule?.Has<T>(key) ?? false;
}
