namespace Kiv;

/// <summary>Kinds of keys that a page refers to.</summary>
public static class UIKey
{
    public const string DATA_KEY = "dataKey";
    public const string EVENT_KEY = "eventKey";
    public const string REFRESH_KEY = "refreshKey";
    public const string LOCAL_KEY = "localKey";
    public const string ICON_KEY = "iconKey";
    public const string ATTR_KEY = "attrKey";
}
