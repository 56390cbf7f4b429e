namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The path to a value in the page's state, "user.name" or "list.[1]". It stands in the page's template.
/// </summary>
[Saved]
public sealed class SelectKey
{
    /// <summary>Stands for no key.</summary>
    private const string Nothing = "-1";

    public string type = "";
    public string key = "";
    private string[]? keys;

    public bool IsEmpty() => key.Length == 0 || type == Nothing || key == Nothing;

    /// <summary>The value below the object; missing where the path ends early.</summary>
    public Json Get(Json obj) => StringTools.GetNode(obj, keys ??= IsEmpty() ? [] : key.Split('.'));

    public override string ToString() => $"{type}->{key}";
}
