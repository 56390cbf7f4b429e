namespace Hexmarch.Content;

/// <summary>
/// Something in the content that cannot be meant. Whoever reads a cell throws it; the cell's place is added on the way
/// out.
/// </summary>
public sealed class WrongContent(string message) : Exception(message);

/// <summary>Where something stands in the content.</summary>
public readonly record struct Place(string File, int Line)
{
    public override string ToString() => $"{File}:{Line}";
}

/// <summary>Everything that is wrong with the content, so that one run tells it all.</summary>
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
        catch (WrongContent wrong)
        {
            Add(place, prefix + wrong.Message);
            return fallback;
        }
    }
}
