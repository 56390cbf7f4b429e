namespace Game.Elements;

using Hexmarch;

/// <summary>Builds the list of figures that a menu or a plate shows: {"key", "value"} each.</summary>
internal static class ValueLists
{
    public static Json Entry(this Json list, string key, Json value)
    {
        list.Add(Json.Object().With("key", key).With("value", value));
        return list;
    }
}
