/*
 * Wraps the generic look-ups of IDefineModule in named extension methods, so that the same calls
 * work on GameCoreManager and on GameDefineModule. The plain getters pass an id or a key to Get,
 * and the list getters return GetAll. The others add a rule of their own, such as a search by two
 * columns, a composed key or a check that falls back to 0. The class keeps no state: results
 * depend on what the given module has loaded.
 */
namespace Game.Defines;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>Typed row getters, for both a match's tables and the process-wide ones.</summary>
public static class GameRows
{
    /// <summary>
    /// Null when there is no row to give. With GameCoreManager this includes any call before
    /// OnInit, when there is no module to ask; the same holds for the other single-row getters.
    /// </summary>
    public static BuffDefine? GetBuff(this IDefineModule tables, int id) => tables.Get<BuffDefine>(id);

    public static SkillDefine? GetSkill(this IDefineModule tables, int id) => tables.Get<SkillDefine>(id);

    public static DirectDefine? GetDirect(this IDefineModule tables, int id) => tables.Get<DirectDefine>(id);

    /// <summary>
    /// GameCoreManager and GameDefineModule both return an empty list when they have no module, so
    /// an empty result may also mean that nothing is loaded yet.
    /// </summary>
    public static IReadOnlyList<DirectDefine> GetDirectList(this IDefineModule tables) => tables.GetAll<DirectDefine>();

    /// <summary>
    /// This one does not log a miss. GameDefineModule has instance methods with the same
    /// parameters, and C# prefers those: a variable of that type gets the logging version, while
    /// one typed as IDefineModule gets this.
    /// </summary>
    public static BuildDefine? GetBuild(this IDefineModule tables, int id) => tables.Get<BuildDefine>(id);

    public static BuildDefine? GetBuild(this IDefineModule tables, string key) => tables.Get<BuildDefine>(key);

    /// <summary>
    /// A null building, a null MapProp and a null or empty key all give null without a look-up.
    /// </summary>
    public static BuildDefine? GetBuild(this IDefineModule tables, Build? build) =>
        build?.MapProp?.Key is { Length: > 0 } key ? tables.GetBuild(key) : null;

    /// <summary>
    /// Scans all buildings and takes the first match in list order, so the order decides between
    /// duplicates. ConversionOf uses it with level 1: for Train it finds the row whose ParentKey is
    /// Tower and whose ParentLevel is 1.
    /// </summary>
    public static BuildDefine? GetBuild(this IDefineModule tables, string parentKey, int parentLevel) =>
        tables.GetBuildList().FirstOrDefault(row => row.ParentLevel == parentLevel && row.ParentKey == parentKey);

    /// <summary>What a village or a tower becomes when the player turns it into the other; null for other families.</summary>
    public static BuildDefine? ConversionOf(this IDefineModule tables, string family) =>
        family switch
        {
            BuildFamily.Train => tables.GetBuild(BuildFamily.Tower, 1),
            BuildFamily.Tower => tables.GetBuild(BuildFamily.Train, 1),
            _ => null,
        };

    public static IReadOnlyList<BuildDefine> GetBuildList(this IDefineModule tables) => tables.GetAll<BuildDefine>();

    public static UnitDefine? GetUnit(this IDefineModule tables, int id) => tables.Get<UnitDefine>(id);

    public static UnitDefine? GetUnit(this IDefineModule tables, string key) => tables.Get<UnitDefine>(key);

    public static AreaDefine? GetArea(this IDefineModule tables, int id) => tables.Get<AreaDefine>(id);

    public static AreaDefine? GetArea(this IDefineModule tables, string key) => tables.Get<AreaDefine>(key);

    public static ItemDefine? GetItem(this IDefineModule tables, int id) => tables.Get<ItemDefine>(id);

    public static ItemDefine? GetItem(this IDefineModule tables, string key) => tables.Get<ItemDefine>(key);

    public static IReadOnlyList<RelationGroupDefine> GetRelationGroupList(this IDefineModule tables) =>
        tables.GetAll<RelationGroupDefine>();

    /// <summary>
    /// The key is composed in the reverse order of the parameters: type "a" and key "b" look up
    /// "b-a". Element keys put the type first instead. A missing group gives 0, so callers must not
    /// take 0 for a found row.
    /// </summary>
    public static int GetRelationGroupId(this IDefineModule tables, string type, string key) =>
        tables.Get<RelationGroupDefine>($"{key}-{type}")?.Id ?? 0;

    /// <summary>
    /// The id alone is enough here, whereas the string overload needs the composed key that
    /// GameDefineModule.OnInit sets up.
    /// </summary>
    public static DefineElement? GetElement(this IDefineModule tables, int id) => tables.Get<DefineElement>(id);

    /// <summary>The key has the form "type-key".</summary>
    public static DefineElement? GetElement(this IDefineModule tables, string key) => tables.Get<DefineElement>(key);

    public static IReadOnlyList<DefineElement> GetElementList(this IDefineModule tables) =>
        tables.GetAll<DefineElement>();

    /// <summary>
    /// Gives the template, not the building's own row: that one has the id in BuildId and takes a
    /// further GetBuild call.
    /// </summary>
    public static DefineBuildTemplate? GetBuildTemplate(this IDefineModule tables, int id) =>
        tables.Get<DefineBuildTemplate>(id);

    public static DefineBuildTemplate? GetBuildTemplate(this IDefineModule tables, string key) =>
        tables.Get<DefineBuildTemplate>(key);

    public static DefineUnitTemplate? GetUnitTemplate(this IDefineModule tables, int id) =>
        tables.Get<DefineUnitTemplate>(id);

    public static DefineUnitTemplate? GetUnitTemplate(this IDefineModule tables, string key) =>
        tables.Get<DefineUnitTemplate>(key);

    /// <summary>
    /// The features of the row are still unmerged; call Setting on the result to get the modes and
    /// ids they add up to.
    /// </summary>
    public static DefineAreaTemplate? GetAreaTemplate(this IDefineModule tables, int id) =>
        tables.Get<DefineAreaTemplate>(id);

    public static DefineAreaTemplate? GetAreaTemplate(this IDefineModule tables, string key) =>
        tables.Get<DefineAreaTemplate>(key);

    public static DefineItemTemplate? GetItemTemplate(this IDefineModule tables, int id) =>
        tables.Get<DefineItemTemplate>(id);

    public static DefineItemTemplate? GetItemTemplate(this IDefineModule tables, string key) =>
        tables.Get<DefineItemTemplate>(key);

    /// <summary>
    /// The config table is registered as a single row made of the whole table, so it is read with
    /// the fixed id 0.
    /// </summary>
    public static Config? GetConfig(this IDefineModule tables) => tables.Get<Config>(0);

    public static SingleMap? GetSingleMap(this IDefineModule tables, int id) => tables.Get<SingleMap>(id);

    public static ChallengeMap? GetChallengeMap(this IDefineModule tables, int id) => tables.Get<ChallengeMap>(id);

    public static IReadOnlyList<ChallengeMap> GetChallengeMapList(this IDefineModule tables) =>
        tables.GetAll<ChallengeMap>();

    public static EndlessMap? GetEndlessMap(this IDefineModule tables, int id) => tables.Get<EndlessMap>(id);

    public static IReadOnlyList<EndlessMap> GetEndlessMapList(this IDefineModule tables) => tables.GetAll<EndlessMap>();

    public static MatchMapDefine? GetMatchMap(this IDefineModule tables, int id) => tables.Get<MatchMapDefine>(id);

    public static IReadOnlyList<MatchMapDefine> GetMatchMapList(this IDefineModule tables) =>
        tables.GetAll<MatchMapDefine>();

    /// <summary>
    /// CheckStrengthen and GetStrengthenConsume build on this and turn a missing row into 0.
    /// </summary>
    public static Strengthen? GetStrengthen(this IDefineModule tables, int id) => tables.Get<Strengthen>(id);

    /// <summary>
    /// The strengthening or skin that a player says to have chosen; 0 when it is not made for this. A changed client may name any.
    /// </summary>
    /// <param name="type">"build", "character" or "hero".</param>
    /// <param name="key">Of the building, the character or the hero.</param>
    public static int CheckStrengthen(this IDefineModule tables, int id, string type, string? key) =>
        tables.GetStrengthen(id) is { } chosen && chosen.Type == type && chosen.Category == key ? id : 0;

    /// <summary>The troops that the strengthening costs.</summary>
    public static int GetStrengthenConsume(this IDefineModule tables, int id) =>
        tables.GetStrengthen(id)?.Consume.List.GetValueOrDefault(DefineType.BuildByte) is [var first, ..]
            ? first.Value
            : 0;

    public static IReadOnlyList<Strengthen> GetStrengthenList(this IDefineModule tables) => tables.GetAll<Strengthen>();

    public static Character? GetCharacter(this IDefineModule tables, int id) => tables.Get<Character>(id);

    public static IReadOnlyList<Character> GetCharacterList(this IDefineModule tables) => tables.GetAll<Character>();

    public static Hero? GetHero(this IDefineModule tables, int id) => tables.Get<Hero>(id);

    public static IReadOnlyList<Hero> GetHeroList(this IDefineModule tables) => tables.GetAll<Hero>();

    public static Trick? GetTrick(this IDefineModule tables, int id) => tables.Get<Trick>(id);

    public static Tool? GetTool(this IDefineModule tables, int id) => tables.Get<Tool>(id);

    /// <summary>
    /// Scans all tools, compares the level before the text, and takes the first match in list
    /// order; null if none fits.
    /// </summary>
    public static Tool? GetTool(this IDefineModule tables, string category, int level) =>
        tables.GetAll<Tool>().FirstOrDefault(row => row.Level == level && row.Category == category);

    /// <summary>
    /// Does not test the Show flag, so hidden cards are returned as well. BaseMap.ShownCards
    /// filters by it when it builds a map's default list.
    /// </summary>
    public static Card? GetCard(this IDefineModule tables, int id) => tables.Get<Card>(id);

    public static IReadOnlyList<TrophyUnlockDefine> GetTrophyUnlockList(this IDefineModule tables) =>
        tables.GetAll<TrophyUnlockDefine>();

    public static NewTask? GetNewTask(this IDefineModule tables, int id) => tables.Get<NewTask>(id);

    public static IReadOnlyList<NewTask> GetNewTaskList(this IDefineModule tables) => tables.GetAll<NewTask>();

    public static DailyTask? GetDailyTask(this IDefineModule tables, int id) => tables.Get<DailyTask>(id);

    public static IReadOnlyList<DailyTask> GetDailyTaskList(this IDefineModule tables) => tables.GetAll<DailyTask>();

    public static DefineAchievement? GetAchievement(this IDefineModule tables, int id) =>
        tables.Get<DefineAchievement>(id);

    public static IReadOnlyList<DefineAchievement> GetAchievementList(this IDefineModule tables) =>
        tables.GetAll<DefineAchievement>();

    /// <summary>The directs of an effect followed by those granted by buffs, without duplicates.</summary>
    public static int[] MergeDirect(this IDefineModule tables, AbilityProp abilityProp, AbilityEffect effect) =>
        abilityProp.WithBuffDirects(effect.GetIds("direct") ?? []);

    /// <summary>Keeps only the highest level of each direct family, after the directs without a family.</summary>
    public static void DistinctDirect(this IDefineModule tables, int[] directIds, List<int> l)
    {
        // The caller supplies the list and may reuse it between calls. It must be emptied first,
        // or the ids of the last call would stay in front of the new ones.
        l.Clear();
        // Choose does the selection and needs the tables for it; only the ids are kept, in the
        // order in which it returns the directs.
        l.AddRange(DirectDefine.Choose(tables, directIds).Select(direct => direct.Id));
    }
}
