/*
 * Describes an amount to display, such as a reward, and takes its name, description and quality
 * from the row it points to. The type chooses which linked row applies, and Describe uses the same
 * choice to read from that row. A new type therefore needs both a linked field and a case in
 * Describe.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>An amount of something, such as a reward, with the row that names and describes it.</summary>
public static class ShowDataInfo
{
    public const string UI_KEY = "DataShowInfo";
    public const string UI_LABEL = "数据信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    /// <summary>
    /// The conditions of the four linked rows exclude each other, so at most one applies. Here the
    /// prop table belongs to type "prop", whereas DataRelationReachInfo reaches it through "item".
    /// </summary>
    public static readonly Field Prop = fields
        .Struct("prop", "道具信息", PropData.fields)
        .When(record => record[Type].Text == "prop")
        .Row(PropData.type, Id);
    public static readonly Field Equip = fields
        .Struct("equip", "装备信息", EquipData.fields)
        .When(record => record[Type].Text == "equip")
        .Row(EquipData.type, Id);
    public static readonly Field Data = fields
        .Struct("data", "数据信息", RelationGroupData.fields)
        .When(record => record[Type].Text is "user" or "legion")
        .Row(RelationGroupData.type, Id);
    public static readonly Field TitleRef = fields
        .Struct("titleRef", "称号信息", TitleData.fields)
        .When(record => record[Type].Text == "title")
        .Row(TitleData.type, Id);
    public static readonly Field Receive = fields.String("receive", "是否领取").Default(false);
    public static readonly Field Title = fields.String("title", "标题").Computed(record => Describe(record, "name"));
    public static readonly Field Content = fields
        .String("content", "内容")
        .Computed(record => Describe(record, "desc"));
    public static readonly Field Quality = fields.String("quality", "质量").Computed(QualityOf);

    /// <summary>Marks every reward of the list as received or not, and returns the list.</summary>
    public static Json Handle(Json arr, bool received)
    {
        // Changes the rewards in place and skips entries that are not objects. SignTaskInfo calls
        // this with the flag of the day.
        foreach (var reward in arr.Where(reward => reward.IsObject))
            reward[Receive] = received;

        return arr;
    }

    /// <summary>
    /// For type "equip" and key "name" this reads the name of the linked equip row. A type without
    /// a case gives an empty text.
    /// </summary>
    private static Json Describe(Json item, string key) =>
        item[Type].Text switch
        {
            "prop" => item[Prop][key],
            "equip" => item[Equip][key],
            "user" or "legion" => item[Data][key],
            "title" => item[TitleRef][key].Text,
            _ => "",
        };

    /// <summary>
    /// User, legion and title amounts have the fixed quality 0, so their rows are not asked for
    /// one. Other types go through Describe, where an unknown type gives an empty text.
    /// </summary>
    private static Json QualityOf(Json item) =>
        item[Type].Text is "user" or "legion" or "title" ? 0 : Describe(item, "quality");
}
