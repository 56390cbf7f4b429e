namespace Kiv.Halvex.Network;

using MessagePack;
using MessagePack.Resolvers;

/// <summary>MessagePack as it travels between peers. Everything that comes from a socket is decoded here.</summary>
public static class Wire
{
    public const int MaxDepth = 64;

    private static readonly MessagePackSerializerOptions Options = MessagePackSerializerOptions
        .Standard.WithResolver(CompositeResolver.Create(GeneratedResolver.Instance, StandardResolver.Instance))
        .WithSecurity(MessagePackSecurity.UntrustedData);

    public static byte[] Encode<T>(T value) => MessagePackSerializer.Serialize(value, Options);

    public static void Encode<T>(Stream stream, T value) => MessagePackSerializer.Serialize(stream, value, Options);

    /// <summary>Nil gives null.</summary>
    /// <exception cref="InvalidDataException">The bytes are no <typeparamref name="T"/>.</exception>
    public static T? Decode<T>(ReadOnlyMemory<byte> bytes)
    {
        try
        {
            CheckComplete(bytes);
            return MessagePackSerializer.Deserialize<T>(bytes, Options);
        }
        catch (Exception error)
            when (error is MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            throw new InvalidDataException($"not a valid {typeof(T).Name}: {error.GetBaseException().Message}", error);
        }
    }

    public static T? Decode<T>(Stream stream)
    {
        using var rest = new MemoryStream();
        stream.CopyTo(rest);
        return Decode<T>(rest.ToArray());
    }

    /// <summary>As <see cref="Decode{T}(ReadOnlyMemory{byte})"/>, but nil is an error too.</summary>
    public static T Require<T>(ReadOnlyMemory<byte> bytes) =>
        Decode<T>(bytes) ?? throw new InvalidDataException($"nil instead of a {typeof(T).Name}");

    // The serializer allocates an array as soon as it reads its header. Nested headers that promise more than there is
    // would cost far more memory than the message is long, so the whole value is walked first.
    private static void CheckComplete(ReadOnlyMemory<byte> bytes)
    {
        var reader = new MessagePackReader(bytes);
        Span<long> remaining = stackalloc long[MaxDepth + 1];
        remaining[0] = 1;
        var depth = 0;
        while (depth >= 0)
        {
            if (remaining[depth]-- == 0)
            {
                depth--;
                continue;
            }
            var type = reader.NextMessagePackType;
            if (type is not (MessagePackType.Array or MessagePackType.Map))
            {
                reader.Skip();
                continue;
            }
            if (++depth > MaxDepth)
                throw new InvalidDataException($"values are nested deeper than {MaxDepth}");
            remaining[depth] = type == MessagePackType.Array ? reader.ReadArrayHeader() : 2L * reader.ReadMapHeader();
        }
    }
}
