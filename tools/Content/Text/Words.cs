namespace Hexmarch.Content;

using System.Text;

/// <summary>
/// Every text of the game in Chinese and English, by key: those of the menus and the names of the tables' rows.
/// </summary>
public sealed class Words
{
    private readonly OrderedDictionary<string, (string Chinese, string English)> _texts = [];

    public bool Has(string key) => _texts.ContainsKey(key);

    public IEnumerable<string> Keys => _texts.Keys;

    /// <summary>Takes "民居 / House" and gives the key back.</summary>
    public string Add(string key, string text)
    {
        if (text.Length == 0)
            throw new ContentException("the text is missing");
        var halves = text.Split(" / ", 2);
        if (halves.Length < 2)
            throw new ContentException($"\"{text}\" has no English half: write \"中文 / English\"");
        Add(key, halves[0].Trim(), halves[1].Trim());
        return key;
    }

    public void Add(string key, string chinese, string english)
    {
        if (chinese.Length == 0 || english.Length == 0)
            throw new ContentException($"the text \"{key}\" is missing in one language");
        // The language files end a value at a colon and a line, and take quotes around it away.
        foreach (var text in new[] { key, chinese, english })
        {
            if (text.Contains(':') || text.StartsWith('"') || text.EndsWith('"'))
            {
                throw new ContentException(
                    $"\"{text}\" may hold no \":\" and no quotes at its ends: write \"：\" or \"-\""
                );
            }
        }

        if (!_texts.TryAdd(key, (chinese, english)))
            throw new ContentException($"the text \"{key}\" is there twice");
    }

    /// <summary>The file of texts that every language has: a line for each, "key: text".</summary>
    public byte[] LocalFile(bool english) =>
        Encoding.UTF8.GetBytes(
            string.Concat(_texts.Select(text => $"{text.Key}: {(english ? text.Value.English : text.Value.Chinese)}\n"))
        );

    /// <summary>The same texts for readers of the online tables.</summary>
    public byte[] OnlineFile(bool english) =>
        RowBytes.Write(
            _texts
                .Select(text =>
                    new object?[] { $"language:{text.Key}", english ? text.Value.English : text.Value.Chinese }
                )
                .ToArray()
        );
}
