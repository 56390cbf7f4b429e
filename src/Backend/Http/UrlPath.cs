namespace Hexmarch.Backend;

public static class UrlPath
{
    /// <summary>
    /// Encodes a value as exactly one path segment, so that it cannot turn a request into another one.
    /// </summary>
    public static string Segment(string? value)
    {
        // URL parsers resolve "." and ".." even when their dots are percent-encoded, so these are encoded twice.
        if (value is "." or "..")
            return value.Replace(".", "%252E");
        return Uri.EscapeDataString(value ?? "");
    }
}
