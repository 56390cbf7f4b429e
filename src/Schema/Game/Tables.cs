/*
 * Ties each table loaded at start to its key field and row schema. Each key must be the name of a
 * field in that schema, since it decides by which value a row is found. Some schemas serve two
 * tables, one keyed by id and one by key, so a change to such a schema reaches both. The schema
 * properties fetch the list from the info class on each access and hold no copy.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

// A table descriptor names a definition table, the field that keys it and the schema of its rows.
// GameSchemas loads these tables as reference data at start.

public static class AccountLevelData
{
    public const string type = "accountLevel";
    /// <summary>
    /// Rows are found by the level number, although AccountLevel also has an id.
    /// </summary>
    public const string key = "level";
    public static FieldList fields => AccountLevel.fields;
}

/// <summary>
/// DataRelationReachInfo links here for each type but "item", and ShowDataInfo for "user" and
/// "legion".
/// </summary>
public static class RelationGroupData
{
    public const string type = "relationGroup";
    public const string key = "id";
    public static FieldList fields => RelationGroupInfo.fields;
}

public static class TrickData
{
    public const string type = "trick";
    public const string Id = "id";
    public static FieldList fields => TrickInfo.fields;
}

/// <summary>
/// The same schema as BuildKeyData, but found by id. Code that holds a key instead of an id needs
/// the other table.
/// </summary>
public static class BuildData
{
    public const string type = "build";
    public const string Id = "id";
    public static FieldList fields => BuildInfo.fields;
}

public static class BuildKeyData
{
    public const string type = "buildKey";
    public const string key = "key";
    public static FieldList fields => BuildInfo.fields;
}

public static class UnitData
{
    public const string type = "unit";
    public const string Id = "id";
    public static FieldList fields => UnitInfo.fields;
}

/// <summary>
/// Stands to UnitData as BuildKeyData does to BuildData: one row schema, with the key as the way
/// in.
/// </summary>
public static class UnitKeyData
{
    public const string type = "unitKey";
    public const string key = "key";
    public static FieldList fields => UnitInfo.fields;
}

public static class DirectData
{
    public const string type = "direct";
    public const string Id = "id";
    public static FieldList fields => DirectInfo.fields;
}

public static class CardData
{
    public const string type = "card";
    public const string Id = "id";
    public static FieldList fields => CardInfo.fields;
}

public static class ToolData
{
    public const string type = "tool";
    public const string Id = "id";
    public static FieldList fields => ToolInfo.fields;
}

/// <summary>
/// A table of its own, separate from the strengthen_consume row of the configuration, which holds
/// costs.
/// </summary>
public static class StrengthenData
{
    public const string type = "strengthen";
    public const string Id = "id";
    public static FieldList fields => StrengthenInfo.fields;
}

public static class CharacterData
{
    public const string type = "character";
    public const string Id = "id";
    public static FieldList fields => CharacterInfo.fields;
}

public static class HeroData
{
    public const string type = "hero";
    public const string Id = "id";
    public static FieldList fields => HeroInfo.fields;
}

/// <summary>
/// The single, endless and challenge maps each have their own table and schema. An id alone does
/// not say which of them is meant.
/// </summary>
public static class SingleMapData
{
    public const string type = "mapSingle";
    public const string Id = "id";
    public static FieldList fields => MapSingleInfo.fields;
}

public static class EndlessMapData
{
    public const string type = "mapEndless";
    public const string Id = "id";
    public static FieldList fields => MapEndlessInfo.fields;
}

public static class ChallengeMapData
{
    public const string type = "mapChallenge";
    public const string Id = "id";
    public static FieldList fields => MapChallengeInfo.fields;
}

public static class ElementData
{
    public const string type = "element";
    public const string Id = "id";
    public static FieldList fields => ElementInfo.fields;
}
