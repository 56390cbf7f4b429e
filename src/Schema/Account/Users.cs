/*
 * Declares the signed-in player's record, the counters nested in it and the rows of the title
 * table. The maps of UserExtend are published as relation data, which the Value fields of
 * requirements read back by type and id.
 */
namespace project.core.define;

using Kiv;

/// <summary>The signed-in player. The game installs its own schema in place of this one.</summary>
public static class UserInfo
{
    public const string UI_KEY = "UserInfo";
    public const string UI_LABEL = "用户结构";

    /// <summary>
    /// Assigning another list here leaves the Field members below as they are; they still belong to
    /// this first list.
    /// </summary>
    public static FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field ShowId = fields.String("showId", "展示Id");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field NickName = fields.String("nickName", "昵称");
    public static readonly Field Avatar = fields.String("avatar", "头像");
    public static readonly Field Country = fields.String("country", "国家");
    public static readonly Field Title = fields.Int("title", "称号");
    /// <summary>
    /// Takes the list that UserExtend.fields holds when this initializer runs. A list assigned
    /// there later does not reach this field.
    /// </summary>
    public static readonly Field Extend = fields.Struct("extend", "扩展", UserExtend.fields);
    public static readonly Field LastTime = fields.String("lastTime", "最后登录时间");
    public static readonly Field TitleRef = fields
        .Struct("titleRef", "称号信息", TitleData.fields)
        .Row(TitleData.type, Title);
}

/// <summary>
/// The player's counters, which become the relation data when they are parsed. The game installs its own schema in
/// place of this one.
/// </summary>
public static class UserExtend
{
    public const string UI_KEY = "UserExtend";
    public const string UI_LABEL = "用户扩展";

    public static FieldList fields = new();
    /// <summary>
    /// The published type can differ from the record's key: "sciences" becomes "science", "data"
    /// becomes "user" and "props" becomes "prop". Lookups need the published name.
    /// </summary>
    public static readonly Field Sciences = fields.Map("sciences", "科技", Field.Int).Publish(RelationData.SCIENCES);
    public static readonly Field Data = fields.Map("data", "数据", Field.Int).Publish(RelationData.USER);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int).Publish(RelationData.TOTAL);
    public static readonly Field Props = fields.Map("props", "道具", Field.Int).Publish(RelationData.PROP);
    public static readonly Field Custom = fields.Map("custom", "自定义", Field.Int).Publish(RelationData.CUSTOM);
}

/// <summary>A title that a player can wear.</summary>
public static class TitleInfo
{
    public const string UI_KEY = "TitleInfo";
    public const string UI_LABEL = "称号信息";

    /// <summary>
    /// TitleData hands out this list as the row schema behind both titleRef fields, so a change
    /// here alters the nested title in UserInfo and OtherUser.
    /// </summary>
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Key = fields.String("key", "KEY");
    public static readonly Field Show = fields.Boolean("show", "显示");
}
