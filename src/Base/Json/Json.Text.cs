namespace Hexmarch;

using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

public partial class Json
{
    private const int MaxDepth = 256;
    private static readonly JsonWriterOptions Compact = new()
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        MaxDepth = MaxDepth,
        SkipValidation = true,
    };
    private static readonly JsonWriterOptions Readable = Compact with { Indented = true };
    private static readonly JsonReaderOptions Lenient = new()
    {
        AllowTrailingCommas = true,
        CommentHandling = JsonCommentHandling.Skip,
        MaxDepth = MaxDepth,
    };

    /// <summary>Parses a document; a <see cref="FormatException"/> gives line and reason when it is invalid.</summary>
    public static Json Parse(string text) => Parse(Encoding.UTF8.GetBytes(text));

    public static Json Parse(ReadOnlySpan<byte> utf8)
    {
        if (utf8.StartsWith("\uFEFF"u8))
            utf8 = utf8[3..];
        var reader = new Utf8JsonReader(utf8, Lenient);
        try
        {
            reader.Read();
            var node = ReadValue(ref reader);
            reader.Read();
            return node;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            throw new FormatException(e.Message, e);
        }
    }

    /// <summary>Parses untrusted text; false and <see cref="Missing"/> when it is not valid JSON.</summary>
    public static bool TryParse(string? text, out Json node)
    {
        node = Missing;
        if (string.IsNullOrWhiteSpace(text))
            return false;
        try
        {
            node = Parse(text);
            return true;
        }
        catch (FormatException)
        {
            return false;
        }
    }

    /// <summary>
    /// The most values that a document can hold, also in one that it holds as a text: each but the first follows one of these letters.
    /// Reading a value takes a hundred times as long as counting it.
    /// </summary>
    public static int CountValues(string text) => text.Count(letter => letter is ',' or '[' or '{');

    /// <summary>
    /// A valid document that is only passed on: it is written as it stands, and reads as empty. To read and write all its values takes
    /// many times as long.
    /// </summary>
    public static Json Unread(string document) => new(JsonKind.Unread) { _text = document };

    /// <summary>The compact document.</summary>
    public override string ToString() => Write(Compact);

    /// <summary>The indented document.</summary>
    public string ToReadableString() => Write(Readable);

    private string Write(JsonWriterOptions options)
    {
        if (IsMissing)
            return "";
        var buffer = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(buffer, options))
            WriteValue(writer, 0);
        return Encoding.UTF8.GetString(buffer.WrittenSpan);
    }

    private void WriteValue(Utf8JsonWriter writer, int depth)
    {
        if (depth > MaxDepth)
            throw new InvalidOperationException("the tree is too deep to write: does a node contain itself?");
        switch (Kind)
        {
            case JsonKind.Object:
                writer.WriteStartObject();
                foreach (var (key, value) in _members!)
                {
                    writer.WritePropertyName(key);
                    value.WriteValue(writer, depth + 1);
                }
                writer.WriteEndObject();
                break;
            case JsonKind.List:
                writer.WriteStartArray();
                foreach (var item in _items!)
                    item.WriteValue(writer, depth + 1);
                writer.WriteEndArray();
                break;
            case JsonKind.Text:
                writer.WriteStringValue(_text);
                break;
            case JsonKind.Unread:
                writer.WriteRawValue(_text!, skipInputValidation: true);
                break;
            case JsonKind.Flag:
                writer.WriteBooleanValue(_number != 0);
                break;
            case JsonKind.Number when Math.Abs(_number) >= LargestExact && long.TryParse(_text, out var exact):
                writer.WriteNumberValue(exact);
                break;
            case JsonKind.Number when double.IsFinite(_number):
                WriteNumber(writer, _number);
                break;
            default:
                writer.WriteNullValue();
                break;
        }
    }

    /// <summary>Whole numbers are written without exponent.</summary>
    private static void WriteNumber(Utf8JsonWriter writer, double number)
    {
        if (Math.Abs(number) < 1e18 && number == Math.Floor(number))
            writer.WriteNumberValue((long)number);
        else
            writer.WriteNumberValue(number);
    }

    private static Json ReadValue(ref Utf8JsonReader reader)
    {
        switch (reader.TokenType)
        {
            case JsonTokenType.StartObject:
                var node = Object();
                while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
                {
                    var key = reader.GetString()!;
                    reader.Read();
                    node[key] = ReadValue(ref reader);
                }
                return node;
            case JsonTokenType.StartArray:
                var list = List();
                while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
                    list._items!.Add(ReadValue(ref reader));
                return list;
            case JsonTokenType.String:
                return reader.GetString();
            case JsonTokenType.Number:
                return reader.GetDouble();
            case JsonTokenType.True:
                return True;
            case JsonTokenType.False:
                return False;
            default:
                return Null;
        }
    }
}
