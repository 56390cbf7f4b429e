namespace Kiv;

using System.Globalization;
using Hexmarch;

/// <summary>Translating and formatting for the text helpers. A missing translation shows the key itself.</summary>
public static class NodeTexts
{
    public static string Local(string key) => Texts.Translate(key);

    public static string Online(string key) => key == "" ? "" : OrKey(Localization.Instance.GetOnlineValue(key), key);

    public static string Translate(string key, bool local, bool online)
    {
        if (local)
            return Local(key);
        return online ? Online(key) : key;
    }

    public static string Format(string format, params object?[] values) =>
        string.Format(CultureInfo.InvariantCulture, format, values);

    /// <summary>True once for each language, the first one included.</summary>
    public static bool LanguageChanged(ref Language seen)
    {
        var language = Localization.Instance.Current;
        if (language == seen)
            return false;
        seen = language;
        return true;
    }

    private static string OrKey(string text, string key) => text == "" ? key : text;
}
