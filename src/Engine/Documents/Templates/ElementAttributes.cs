namespace Hexmarch.Engine.Documents;

/// <summary>
/// The attributes of an element in a document file. The element reads those that it knows, each with a default; an
/// attribute that nobody reads is an error.
/// </summary>
public sealed class ElementAttributes(IReadOnlyDictionary<string, string> values)
{
    private readonly HashSet<string> _known = [];

    public bool Has(string name)
    {
        _known.Add(name);
        return values.ContainsKey(name);
    }

    public string Text(string name, string otherwise = "") => Has(name) ? values[name] : otherwise;

    /// <summary>A number, a flag or the word of an enumeration.</summary>
    public T Value<T>(string name, T otherwise)
        where T : struct
    {
        if (!Has(name))
            return otherwise;
        try
        {
            return (T)ValueText.Read(values[name], typeof(T));
        }
        catch (FormatException error)
        {
            throw new FormatException($"{name}: {error.Message}");
        }
    }

    internal void CheckAllRead(Element element)
    {
        foreach (var name in values.Keys)
        {
            if (!_known.Contains(name))
                throw new FormatException($"{element.GetType().Name} has no \"{name}\"{Spelling.Hint(name, _known)}");
        }
    }
}
