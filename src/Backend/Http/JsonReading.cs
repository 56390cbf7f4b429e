namespace Hexmarch.Backend;

/// <summary>Reads parts of a server's reply. What is absent or of another kind reads as empty.</summary>
internal static class JsonReading
{
    public static Json ObjectOrEmpty(this Json node) => node.IsObject ? node : Json.Object();

    public static Json ListOrEmpty(this Json node) => node.IsList ? node : Json.List();

    /// <summary>Unlike <see cref="Json.Text"/>, JSON null reads as empty text.</summary>
    public static string TextOrEmpty(this Json node) => node.Exists ? node.Text : "";

    public static Json ParseObject(string? text) =>
        Json.TryParse(text, out var node) ? node.ObjectOrEmpty() : Json.Object();

    /// <summary>Sets a member of a request only when there is a value.</summary>
    public static Json WithOptional(this Json request, string key, Json? value) =>
        value is { Exists: true } ? request.With(key, value) : request;

    /// <summary>Sets a member of a request only when the text is not empty.</summary>
    public static Json WithText(this Json request, string key, string? text) =>
        string.IsNullOrEmpty(text) ? request : request.With(key, text);
}
