namespace project.core.define;

using Kiv;

/// <summary>A text key and the comma-separated values that fill it.</summary>
public static class ShowTextInfo
{
    public const string UI_KEY = "ShowTextInfo";
    public const string UI_LABEL = "效果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "语言包key");
    public static readonly Field Content = fields.String("content", "动态内容数组,逗号分割");
}

/// <summary>The same, where the values arrive as a list.</summary>
public static class ShowTextListInfo
{
    public const string UI_KEY = "ShowTextListInfo";
    public const string UI_LABEL = "效果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "语言包key");
    public static readonly Field Content = fields
        .List("content", "动态内容数组", Field.String)
        .Fix(values => string.Join(',', values.Select(value => value.Text)));
}

/// <summary>An attribute's text key, a format key and the values that fill the format.</summary>
public static class ShowAttrTextInfo
{
    public const string UI_KEY = "ShowAttrTextInfo";
    public const string UI_LABEL = "属性效果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Attr = fields.String("attr", "attr语言包key");
    public static readonly Field Format = fields.String("format", "format语言包key");
    public static readonly Field Content = fields.String("content", "动态内容数组,逗号分割");
}

/// <summary>An attribute text with its difference to another piece of equipment.</summary>
public static class ShowAttrCompareTextInfo
{
    public const string UI_KEY = "ShowAttrCompareTextInfo";
    public const string UI_LABEL = "属性效果比较信息";

    public static readonly FieldList fields = new();
    public static readonly Field Attr = fields.String("attr", "attr语言包key");
    public static readonly Field Format = fields.String("format", "format语言包key");
    public static readonly Field Content = fields.String("content", "动态内容数组,逗号分割");
    public static readonly Field Compare = fields.Int("compare", "比较值").Ignore();
    public static readonly Field CompareAbs = fields.Int("compareAbs", "绝对值").Ignore();
}

/// <summary>An amount of something, such as a reward. The game installs its own schema in place of this one.</summary>
public static class ShowDataInfo
{
    public const string UI_KEY = "DataShowInfo";
    public const string UI_LABEL = "数据信息";

    public static FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
}

/// <summary>An amount of something with the text that shows it.</summary>
public static class RelationTextInfo
{
    public const string UI_KEY = "DataRelationTextInfo";
    public const string UI_LABEL = "描述格式信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型,找寻map");
    public static readonly Field Id = fields.String("id", "id,map的id");
    public static readonly Field Number = fields.Int("number", "动态数字");
    public static readonly Field LanguageKey = fields.String("languageKey", "语言包key");
    public static readonly Field Text = fields.String("text", "格式");
    public static readonly Field Content = fields
        .String("content", "集合")
        .Computed(record => $"{DataRelationInfo.SpriteOf(record)},{record[Number].Text}");
}
