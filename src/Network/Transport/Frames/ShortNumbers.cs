/*
 * Writes untyped values for Wire.EncodeShort so that whole numbers take as few bytes as their
 * value allows, walks into lists itself so that nested numbers shrink too, and leaves all else,
 * reading included, to the standard formatter.
 */
namespace Kiv.Halvex.Network;

using System.Collections;
using System.Globalization;
using MessagePack;
using MessagePack.Formatters;
using MessagePack.Resolvers;

/// <summary>Untyped values. MessagePack's own formatter writes a whole number in the full width of its type.</summary>
internal sealed class ShortNumbers : IMessagePackFormatter<object?>
{
    private static readonly IMessagePackFormatter<object?> Others =
        StandardResolver.Instance.GetFormatterWithVerify<object?>();

    public void Serialize(ref MessagePackWriter writer, object? value, MessagePackSerializerOptions options)
    {
        switch (value)
        {
            // An int 5 takes one byte instead of five. A ulong is left out, since values above
            // long.MaxValue would overflow the conversion.
            case byte or sbyte or short or ushort or int or uint or long:
                writer.Write(Convert.ToInt64(value, CultureInfo.InvariantCulture));
                break;
            // A byte[] is a collection too, but has to stay binary.
            case ICollection list and not (byte[] or IDictionary):
                writer.WriteArrayHeader(list.Count);
                foreach (var item in list)
                    Serialize(ref writer, item, options);
                break;
            default:
                Others.Serialize(ref writer, value, options);
                break;
        }
    }

    public object? Deserialize(ref MessagePackReader reader, MessagePackSerializerOptions options) =>
        Others.Deserialize(ref reader, options);
}
