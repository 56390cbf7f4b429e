namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>What all costs and requirements share: their keys, and the tests of one entry and of a list.</summary>
public static class DataRelationInfo
{
    public const string Type = "type";
    public const string Id = "id";
    public const string Number = "number";
    public const string LanguageKey = "languageKey";
    public const string Value = "value";
    public const string Content = "content";
    public const string Ok = "ok";
    private const string Text = "text";

    /// <summary>For one entry: the player has enough. For a list: every entry is met. No list counts as an empty one.</summary>
    public static bool CompareResult(Json entryOrList) =>
        entryOrList.IsObject ? entryOrList[Value].Int >= entryOrList[Number].Int : AllMet(entryOrList);

    internal static bool AllMet(Json entries) => entries.All(entry => entry[Ok].Flag);

    /// <summary>The error text of the first entry that is not met; null when all are met or that entry has no text.</summary>
    internal static string? FirstError(Json entries)
    {
        var unmet = entries.FirstOrDefault(entry => !entry[Ok].Flag, Json.Missing);
        return unmet[Text].Exists ? unmet[Text].Text : null;
    }

    internal static string SpriteOf(Json entry) => ReplaceTools.GetSprite(entry[Type].Text, entry[Id].Text);

    /// <summary>The values that fill an entry's format: its sprite, the required number and the player's number.</summary>
    internal static Json ContentOf(Json entry) => $"{SpriteOf(entry)},{entry[Number].Text},{entry[Value].Text}";
}
