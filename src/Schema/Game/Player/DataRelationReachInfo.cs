/*
 * Describes one cost or requirement: type and id say what is asked for, number says how much, and
 * value is looked up under the same type and id. DataRelationInfo turns these into the ok flag and
 * the display text. FirstOf cuts a list of costs down to its first entry, which ConfigInfo uses
 * for its computed prices.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A cost or requirement, with the row that names what it asks for.</summary>
public static class DataRelationReachInfo
{
    public const string UI_KEY = "DataRelationReachInfo";
    public const string UI_LABEL = "关系达到信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    public static readonly Field LanguageKey = fields.String("languageKey", "语言包key");
    public static readonly Field Reach = fields.String("reach", "达成格式");
    public static readonly Field UnReach = fields.String("un_reach", "未达成格式");
    public static readonly Field Text = fields.String("text", "错误消息");
    /// <summary>
    /// The conditions of prop and data are exact opposites, so one linked row applies to each
    /// record. Type "item" reads the prop table; any other type, even an empty one, reads
    /// relationGroup.
    /// </summary>
    public static readonly Field Prop = fields
        .Struct("prop", "道具信息", PropData.fields)
        .When(record => record[Type].Text == "item")
        .Row(PropData.type, Id);
    public static readonly Field Data = fields
        .Struct("data", "数据信息", RelationGroupData.fields)
        .When(record => record[Type].Text != "item")
        .Row(RelationGroupData.type, Id);
    public static readonly Field Value = fields.Int("value", "当前数字").Relation(Type, Id);
    public static readonly Field Ok = fields
        .Boolean("ok", "符合")
        .Computed(entry => DataRelationInfo.CompareResult(entry));
    public static readonly Field Content = fields.String("content", "集合").Computed(DataRelationInfo.ContentOf);

    /// <inheritdoc cref="DataRelationInfo.FirstError"/>
    public static string? GetError(Json arr) => DataRelationInfo.FirstError(arr);

    /// <summary>The one cost that a button shows; an empty record when there is nothing to pay.</summary>
    internal static Json FirstOf(Json costs) => costs.Count > 0 ? costs[0] : Json.Object();
}
