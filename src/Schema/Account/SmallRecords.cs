namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>An old and a new object, to show side by side.</summary>
public static class CompareInfo
{
    public const string UI_KEY = "CompareInfo";
    public const string UI_LABEL = "比较数据格式";

    public static readonly FieldList fields = new();
    public static readonly Field New = fields.String("new", "新的");
    public static readonly Field Old = fields.String("old", "旧的");

    public static Json Make(Json o) => Make(Json.Null, o);

    public static Json Make(Json n, Json o) => Json.Object().With(Old, o).With(New, n);
}

/// <summary>An id and its place in a list.</summary>
public static class SortListInfo
{
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Sort = fields.Int("sort", "排序");

    /// <summary>The ids of a list of these entries, in the order of the list.</summary>
    internal static Json IdsOf(Json entries) => Json.List(entries.Select(entry => entry[Id]));

    internal static Json OrEmpty(Json entries) => entries.Exists ? entries : Json.List();
}

/// <summary>An effect of a building or unit level.</summary>
public static class EffectInfo
{
    public const string UI_KEY = "EffectInfo";
    public const string UI_LABEL = "效果信息";

    public static readonly FieldList fields = new();
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Key = fields.String("key", "Key");
    public static readonly Field Value = fields.Int("value", "Value");

    /// <summary>The values of the effects of type "attr", by key. A later effect replaces an earlier one.</summary>
    internal static Json AttributesOf(IEnumerable<Json> effects)
    {
        var attributes = Json.Object();
        foreach (var effect in effects.Where(effect => effect[Type].Text == "attr"))
            attributes[effect[Key].Text] = effect[Value].Int;

        return attributes;
    }
}

/// <summary>A buff as the HUD lists it.</summary>
public static class BuffInfo
{
    public const string UI_KEY = "BuffInfo";
    public const string UI_LABEL = "Buff信息";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "Key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Number = fields.Int("number", "数量");
}

public enum UiEvent : byte
{
    Info,
    Process,
}

public enum UiKey : byte
{
    Time,
    Number,
}

/// <summary>A value to show, with its <see cref="UiEvent"/> and <see cref="UiKey"/>.</summary>
public static class UiInfo
{
    public const string UI_KEY = "UiInfo";
    public const string UI_LABEL = "UI信息";

    public static readonly FieldList fields = new();
    public static readonly Field Event = fields.Byte("event", "事件");
    public static readonly Field Key = fields.Byte("key", "key");
    public static readonly Field Value = fields.Int("value", "值");
}

/// <summary>A labelled value.</summary>
public static class BaseInfo
{
    public const string UI_KEY = "BaseInfo";
    public const string UI_LABEL = "基础数据结构";

    public static readonly FieldList fields = new();
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Label = fields.String("label", "label");
    public static readonly Field Value = fields.String("value", "value");
}

/// <summary>A line of a page's log.</summary>
public static class LogInfo
{
    public const string UI_KEY = "LogInfo";
    public const string UI_LABEL = "日志结构";

    public static readonly FieldList fields = new();
    public static readonly Field Date = fields.String("date", "时间");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Category = fields.String("category", "分类");
    public static readonly Field Value = fields.String("value", "内容");
}

/// <summary>The platform and brand of an advertisement.</summary>
public static class AdInfo
{
    public const string UI_KEY = "AdInfo";
    public const string UI_LABEL = "广告信息";

    public static readonly FieldList fields = new();
    public static readonly Field Plane = fields.Int("plane", "平台");
    public static readonly Field Brand = fields.String("brand", "品牌");
}

/// <summary>A span of time.</summary>
public static class TimeInfo
{
    public const string UI_KEY = "TimeInfo";
    public const string UI_LABEL = "基础时间结构";

    public static readonly FieldList fields = new();
    public static readonly Field Start = fields.Int("start", "start");
    public static readonly Field Count = fields.Int("count", "count");
    public static readonly Field End = fields
        .Int("end", "end")
        .Computed(record => record[Start].Int + record[Count].Int);
}
