namespace Kiv;

using System.Globalization;
using Hexmarch;
using MessagePack;

public enum Language
{
    None = -1,
    Chinese,
    English,
    Japanese,
    Korean,
}

/// <summary>
/// The player's language and its texts: those of the program's own screens by key, and those of the content, which may
/// come with an update, by table and key. A missing text is empty.
/// </summary>
public sealed class Localization
{
    private const string DefaultTable = "language";

    /// <summary>Each language's native name, its built-in text file and its abbreviation.</summary>
    private static readonly (string Name, string File, string Short)[] Names =
    [
        ("中文", "Chinese", "zh"),
        ("English", "English", "en"),
        ("日本語", "Japanese", "jp"),
        ("한국어", "Korean", "ko"),
    ];

    private static Localization? _instance;
    private Dictionary<string, string> dicA = [];
    private Dictionary<string, Dictionary<string, string>> dicB = [];
    private Language language;

    private Localization(Language language) => this.language = language;

    /// <summary>Uses the saved language; <see cref="Update()"/> loads the texts.</summary>
    public static Localization Instance => _instance ??= new(StringToLanguage(GameCenter.single.GetLanguage()));

    public Language Current => language;

    /// <summary>Between the words of a list.</summary>
    public string Comma => language == Language.Chinese ? "、" : ", ";

    /// <summary>A name and what is said about it, as in "Rank: +7".</summary>
    public static string Pair(string name, object value) =>
        $"{name}{(Instance.language == Language.Chinese ? "：" : ": ")}{value}";

    /// <summary>The keys of the program's own texts.</summary>
    public IEnumerable<string> LocalKeys => dicA.Keys;

    public void Set(Language l) => language = l;

    public void Set(string l) => Set(StringToLanguage(l));

    public void Refresh(string l)
    {
        Set(l);
        Update();
    }

    /// <summary>Loads the texts of the present language. Where there is no file, the former texts stay.</summary>
    public void Update()
    {
        if (Resource.GetLocalLanguage(LanguageLocalFileName(language)) is { } local)
            dicA = Cov(local.Text);
        if (Resource.GetOnlineLanguage(LanguageOnlineFileName(language)) is { } online)
            dicB = Parse(online.Bytes);
    }

    public void Update(IReadOnlyDictionary<Language, string> res) => dicA = Cov(res[language]);

    public string GetLocalValue(string key) => dicA.GetValueOrDefault(key, "").Replace("\\n", "\n");

    /// <summary>"table:key", or a key of the common table.</summary>
    public string GetOnlineValue(string key)
    {
        var isFull = key.Contains(':') && !key.Contains(' ');
        var (table, name) = ParseKey(isFull ? key : $"{DefaultTable}:{key}")!.Value;
        return dicB.GetValueOrDefault(table)?.GetValueOrDefault(name) ?? "";
    }

    public string GetLanguageAbbreviation() => LanguageAbbreviation(language);

    /// <summary>The languages that the player may choose.</summary>
    public static string[] GetLanguageList() =>
        [LanguageToString(Language.Chinese), LanguageToString(Language.English)];

    /// <summary>The supported language that matches the system's.</summary>
    public static Language GetLanguage() =>
        Machine.Language.StartsWith("zh", StringComparison.OrdinalIgnoreCase) ? Language.Chinese : Language.English;

    public static string GetLanguageString() => LanguageToString(GetLanguage());

    public static string LanguageToString(Language l) => NamesOf(l).Name;

    public static string LanguageLocalFileName(Language l) => NamesOf(l).File;

    public static string LanguageOnlineFileName(Language l) => NamesOf(l).Short;

    public static string LanguageAbbreviation(Language l) => NamesOf(l).Short;

    public static Language StringToLanguage(string text) =>
        (Language)Math.Max(0, Array.FindIndex(Names, names => names.Name == text));

    /// <summary>
    /// Parses lines of the form <c>key: "text"</c>. Lines that begin with "#" are comments. A text ends at a second
    /// ":".
    /// </summary>
    public static Dictionary<string, string> Cov(string text)
    {
        var table = new Dictionary<string, string>();
        foreach (var line in text.Split('\n'))
        {
            if (line.Length < 2 || line.TrimStart().StartsWith('#'))
                continue;
            var parts = line.Split(':');
            if (parts.Length < 2)
                throw new FormatException($"\"{line}\" is no text of a language: it reads \"key: text\"");
            table.Add(parts[0], parts[1].TrimStart().Trim('"'));
        }
        return table;
    }

    /// <summary>Reads pairs of "table:key" and text.</summary>
    public static Dictionary<string, Dictionary<string, string>> Parse(byte[] bytes)
    {
        var tables = new Dictionary<string, Dictionary<string, string>>();
        foreach (var pair in MessagePackSerializer.Deserialize<object?[][]>(bytes))
        {
            var full = Text(pair[0]);
            if (ParseKey(full) is not var (table, key))
            {
                LogTools.Error("ParseKey Error: {0}", [full]);
                continue;
            }
            if (!tables.TryGetValue(table, out var texts))
                tables[table] = texts = [];
            texts.Add(key, Text(pair[1]));
        }
        return tables;

        static string Text(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";
    }

    public static (string Table, string Key)? ParseKey(string key) =>
        key.Split(':') is [var table, var name, ..] ? (table, name) : null;

    private static (string Name, string File, string Short) NamesOf(Language l) =>
        Names[l is > Language.None and <= Language.Korean ? (int)l : 0];
}
