namespace Hexmarch.Content;

/// <summary>An error in the content. Cell readers throw it, and the caller adds the cell's location.</summary>
public sealed class ContentException(string message) : Exception(message);

/// <summary>A file and line of the content.</summary>
public readonly record struct Place(string File, int Line)
{
    public override string ToString() => $"{File}:{Line}";
}

/// <summary>Collects the content's errors, so that one run reports all of them.</summary>
public sealed class ContentErrors
{
    private readonly List<(Place Place, string Text)> _list = [];

    public int Count => _list.Count;

    public IEnumerable<(Place Place, string Text)> Sorted =>
        _list.Distinct().OrderBy(error => error.Place.File, StringComparer.Ordinal).ThenBy(error => error.Place.Line);

    /// <summary>"content/tables/build.md:41: there is no troop "archr", did you mean "archer"?"</summary>
    public IEnumerable<string> Lines => Sorted.Select(error => $"{error.Place}: {error.Text}");

    public void Add(Place place, string text) => _list.Add((place, text));

    /// <summary>Runs the reader; an error in it is noted, and the fallback takes the value's place.</summary>
    public T? Catch<T>(Place place, string prefix, Func<T> read, T? fallback = default)
    {
        try
        {
            return read();
        }
        catch (ContentException wrong)
        {
            Add(place, prefix + wrong.Message);
            return fallback;
        }
    }
}
