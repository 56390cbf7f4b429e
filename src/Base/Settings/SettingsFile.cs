namespace Hexmarch;

using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;

/// <summary>
/// Reads a settings record from its JSON in content/settings: one member for each field, enums by name, colours as
/// "#rrggbb", vectors as [x, y]. An omitted field keeps its default; an unknown member is an error.
/// </summary>
public static class SettingsFile
{
    private static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        Converters = { new JsonStringEnumConverter(), new ColourConverter(), new Vector2Converter() },
    };

    /// <summary>Throws <see cref="InvalidDataException"/> with line and reason.</summary>
    /// <param name="name">of the file, for whoever has to mend it; the type's unless given</param>
    public static object Read(Type type, byte[] file, string? name = null)
    {
        name ??= type.Name;
        try
        {
            return JsonSerializer.Deserialize(file, type, Options)
                ?? throw new InvalidDataException($"{name} is empty");
        }
        catch (JsonException e)
        {
            throw new InvalidDataException($"{name}, line {e.LineNumber + 1}: {e.Message}", e);
        }
    }

    public static T Read<T>(byte[] file, string? name = null)
        where T : class => (T)Read(typeof(T), file, name);

    private sealed class ColourConverter : JsonConverter<Colour>
    {
        public override Colour Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            Colour.TryParse(reader.GetString(), out var colour)
                ? colour
                : throw new JsonException($"\"{reader.GetString()}\" is no colour: write \"#rrggbb\"");

        public override void Write(Utf8JsonWriter writer, Colour colour, JsonSerializerOptions options) =>
            writer.WriteStringValue(colour.ToString());
    }

    private sealed class Vector2Converter : JsonConverter<Vector2>
    {
        public override Vector2 Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            var parts = JsonSerializer.Deserialize<float[]>(ref reader, options);
            return parts is [var x, var y] ? new(x, y) : throw new JsonException("a place is written [x, y]");
        }

        public override void Write(Utf8JsonWriter writer, Vector2 v, JsonSerializerOptions options) =>
            JsonSerializer.Serialize(writer, new[] { v.X, v.Y }, options);
    }
}
