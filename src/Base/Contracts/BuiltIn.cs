namespace Hexmarch;

using System.Globalization;

/// <summary>
/// The built-in resources (settings, texts, tables), looked up by name. The engine supplies the loader at start-up;
/// without it every look-up returns null.
/// </summary>
public static class BuiltIn
{
    public static Func<Type, string, object?>? Source { get; set; }

    public static T? Load<T>(string name)
        where T : class => Source?.Invoke(typeof(T), name) as T;
}

/// <summary>A resource that is just bytes: a definition table, a map, a text.</summary>
public sealed class TextAsset(string name, byte[] bytes) : IShared
{
    public string Name { get; } = name;
    public byte[] Bytes { get; } = bytes;
    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}

/// <summary>Localised texts by key; empty for an unknown key.</summary>
public static class Texts
{
    public static Func<string, string> Find { get; set; } = _ => "";

    /// <summary>The localised text of a key, or the key itself when there is no text.</summary>
    public static string Translate(string key) => Find(key) is { Length: > 0 } text ? text : key;

    /// <summary>The same with values in its places, such as {0}.</summary>
    public static string Translate(string key, params ReadOnlySpan<object?> values) =>
        string.Format(CultureInfo.InvariantCulture, Translate(key), values);
}
