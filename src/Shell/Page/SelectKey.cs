namespace Kiv;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The way to a value in the page's state, as a template writes it: "user.name" or "list.[1]". "." is the object itself,
/// and a way that begins with "/" starts at the page's whole state.
/// </summary>
public sealed class SelectKey : IShared, IFromText<SelectKey>
{
    /// <summary>Stands for no key.</summary>
    private const string Nothing = "-1";

    public static readonly SelectKey None = new();

    /// <summary>A member's name, or with an index of 0 or more an array's element.</summary>
    private (string Name, int Index)[]? _steps;

    public string type { get; init; } = "";
    public string key { get; init; } = "";

    public bool IsFromRoot => key.StartsWith('/');

    /// <summary>The names of the members on the way.</summary>
    public IEnumerable<string> Names => Steps.Where(step => step.Index < 0).Select(step => step.Name);

    private (string Name, int Index)[] Steps =>
        _steps ??=
            IsEmpty() || key.TrimStart('/') is "." or ""
                ? []
                : Array.ConvertAll(key.TrimStart('/').Split('.'), ReadStep);

    public static SelectKey FromText(string text) =>
        text.AsSpan().ContainsAny(" '!={}")
            ? throw new FormatException($"\"{text}\" is no data key: write user.name")
            : new() { key = text };

    public bool IsEmpty() => key.Length == 0 || type == Nothing || key == Nothing;

    /// <summary>The value below the object; missing where the way ends early.</summary>
    public Json Get(Json obj)
    {
        foreach (var (name, index) in Steps)
            obj = index < 0 ? obj[name] : obj[index];
        return obj.Exists ? obj : Json.Missing;
    }

    public override string ToString() => $"{type}->{key}";

    private static (string Name, int Index) ReadStep(string step) =>
        (
            step,
            step is ['[', .. var digits, ']']
            && int.TryParse(digits, NumberStyles.None, CultureInfo.InvariantCulture, out var index)
                ? index
                : -1
        );
}
