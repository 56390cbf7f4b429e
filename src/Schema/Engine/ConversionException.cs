namespace Kiv;

/// <summary>
/// An element of a positional record does not fit its field. The message names the field and the element's type, never
/// the value: a record may hold a password.
/// </summary>
public sealed class ConversionException(object? value, string expected)
    : FormatException($"cannot read {value?.GetType().Name ?? "null"} as {expected}")
{
    /// <summary>The keys from the outermost record down to the field, as in "data.playerList.identity".</summary>
    public string Path { get; private set; } = "";

    public override string Message => Path.Length == 0 ? base.Message : $"{Path}: {base.Message}";

    internal void PrependKey(string key) => Path = Path.Length == 0 ? key : $"{key}.{Path}";
}
