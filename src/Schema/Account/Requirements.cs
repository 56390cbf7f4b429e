/*
 * Describes requirements on the player's counters in three shapes, and a bare number beside them.
 * An entry names a counter by Type and Id and gives the Number to compare with; Value comes from
 * the relation data, and Ok and Content are computed from the entry. GetError hands a list of
 * entries to DataRelationInfo.FirstError. Declaration order is the positional layout that
 * Define.Compact writes, so an array made for one shape does not fit another.
 */
namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>
/// A cost or requirement: the player must have at least so much. The game installs its own schema in place of this
/// one.
/// </summary>
public static class DataRelationReachInfo
{
    public const string UI_KEY = "DataRelationReachInfo";
    public const string UI_LABEL = "关系达到信息";
    public const string Prop = "prop";
    public const string Data = "data";

    /// <summary>
    /// Not readonly, because another list may be assigned. The Field members below remain those
    /// added to this first list, so code that reads records through them needs the same keys in the
    /// replacement.
    /// </summary>
    public static FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    public static readonly Field LanguageKey = fields.String("languageKey", "语言包key");
    public static readonly Field Reach = fields.String("reach", "达成格式");
    public static readonly Field UnReach = fields.String("un_reach", "未达成格式");
    public static readonly Field Text = fields.String("text", "错误消息");
    /// <summary>
    /// Takes the player's number from the relation data of type Type, under the key Id. With type
    /// "prop" and id "5" that is the count which UserExtend.Props publishes under "5".
    /// </summary>
    public static readonly Field Value = fields.Int("value", "当前数字").Relation(Type, Id);
    public static readonly Field Ok = fields
        .Boolean("ok", "符合")
        .Computed(entry => DataRelationInfo.CompareResult(entry));
    public static readonly Field Content = fields.String("content", "集合").Computed(DataRelationInfo.ContentOf);

    /// <inheritdoc cref="DataRelationInfo.FirstError"/>
    public static string? GetError(Json arr) => DataRelationInfo.FirstError(arr);
}

/// <summary>A requirement with a comparison mode and texts for both outcomes.</summary>
public static class CompareDataRelationReachInfo
{
    public const string UI_KEY = "CompareDataRelationReachInfo";
    public const string UI_LABEL = "比较关系达成信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    /// <summary>
    /// Being fourth, it moves languageKey to element 4, counted from 0, where DataRelationReachInfo
    /// has it at 3. CompactValue casts to byte unchecked, so a mode of 256 would be sent as 0.
    /// </summary>
    public static readonly Field Compare = fields.Byte("compare", "比较模式");
    public static readonly Field LanguageKey = fields.String("languageKey", "语言包key");
    public static readonly Field Reach = fields.String("reach", "达成格式");
    public static readonly Field UnReach = fields.String("un_reach", "未达成格式");
    public static readonly Field Text = fields.String("text", "错误消息");
    public static readonly Field Value = fields.Int("value", "当前数字").Relation(Type, Id);
    /// <summary>
    /// The check goes to CompareDataRelationInfo here, not to DataRelationInfo as for the shape
    /// without a mode.
    /// </summary>
    public static readonly Field Ok = fields
        .Boolean("ok", "符合")
        .Computed(entry => CompareDataRelationInfo.CompareResult(entry));
    public static readonly Field Content = fields.String("content", "集合").Computed(DataRelationInfo.ContentOf);

    /// <inheritdoc cref="DataRelationInfo.FirstError"/>
    public static string? GetError(Json arr) => DataRelationInfo.FirstError(arr);
}

/// <summary>A requirement with a comparison mode and only an error text.</summary>
public static class CompareDataRelationTextInfo
{
    public const string UI_KEY = "CompareDataRelationTextInfo";
    public const string UI_LABEL = "比较关系错误信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    public static readonly Field Compare = fields.Byte("compare", "比较模式");
    public static readonly Field LanguageKey = fields.String("languageKey", "语言包key");
    /// <summary>
    /// With no reach and un_reach before it, this is element 5, against 7 in
    /// CompareDataRelationReachInfo.
    /// </summary>
    public static readonly Field Text = fields.String("text", "错误消息");
    public static readonly Field Value = fields.Int("value", "当前数字").Relation(Type, Id);
    public static readonly Field Ok = fields
        .Boolean("ok", "符合")
        .Computed(entry => CompareDataRelationInfo.CompareResult(entry));
    /// <summary>
    /// ContentOf is shared with the shapes that have reach and un_reach, so it must cope with
    /// entries whose schema lacks both.
    /// </summary>
    public static readonly Field Content = fields.String("content", "集合").Computed(DataRelationInfo.ContentOf);

    /// <inheritdoc cref="DataRelationInfo.FirstError"/>
    public static string? GetError(Json arr) => DataRelationInfo.FirstError(arr);
}

/// <summary>A bare number of the relation data.</summary>
public static class DataRelationBaseInfo
{
    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Key = fields.String("key", "key");
    /// <summary>
    /// There is no Relation call, so this is the number the record itself carries and not a lookup
    /// of the player's current count.
    /// </summary>
    public static readonly Field Value = fields.Int("value", "动态数字");
}
