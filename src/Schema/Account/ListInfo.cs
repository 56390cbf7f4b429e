namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>A list in a page's state that is loaded page by page.</summary>
public static class ListInfo
{
    public const string UI_KEY = "ListInfo";
    public const string UI_LABEL = "列表数据格式";
    public const string End = "end";

    public static readonly FieldList fields = new();
    public static readonly Field Page = fields.String("page", "页数");
    public static readonly Field Data = fields.String("data", "数据");
    public static readonly Field Size = fields.String("size", "数量");
    public static readonly Field Total = fields.String("total", "总数");
    public static readonly Field Index = fields.String("index", "索引");
    public static readonly Field Loading = fields.String("loading", "加载中");

    /// <summary>An empty list with that many entries a page.</summary>
    public static Json Make(int number) =>
        Json.Object()
            .With(Page, 0)
            .With(Data, Json.List())
            .With(Size, number)
            .With(Total, 0)
            .With(Index, -1)
            .With(End, false)
            .With(Loading, false);

    public static Json Load(Json obj) => obj.With(Loading, true);

    /// <summary>Marks the list as loading and returns its last entry, after which the next page begins.</summary>
    public static Json Last(Json obj) => Load(obj)[Data][obj[Total].Int - 1];

    /// <summary>Appends a page. One that is not full is the last.</summary>
    public static Json Add(Json obj, Json data)
    {
        var entries = obj.ListAt(Data);
        foreach (var entry in data)
            entries.Add(entry);

        obj[Page] = obj[Page].Int + 1;
        obj[Total] = entries.Count;
        obj[End] = data.Count < obj[Size].Int;
        obj[Loading] = false;
        return obj;
    }
}
