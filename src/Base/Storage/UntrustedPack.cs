namespace Hexmarch;

using MessagePack;

/// <summary>Decodes MessagePack from another machine. Time and memory are bounded by the message's length.</summary>
public static class UntrustedPack
{
    public const int MaxDepth = 64;

    /// <summary>Nil gives null.</summary>
    /// <exception cref="InvalidDataException">The bytes are no <typeparamref name="T"/>.</exception>
    public static T? Read<T>(ReadOnlyMemory<byte> bytes, MessagePackSerializerOptions options)
    {
        try
        {
            CheckComplete(bytes);
            return MessagePackSerializer.Deserialize<T>(bytes, options);
        }
        catch (Exception error) when (IsBadInput(error) && error is not InvalidDataException)
        {
            throw new InvalidDataException($"not a valid {typeof(T).Name}: {error.GetBaseException().Message}", error);
        }
    }

    /// <summary>What a reader throws for bytes that are no complete MessagePack.</summary>
    public static bool IsBadInput(Exception error) =>
        error
            is MessagePackSerializationException
                or EndOfStreamException
                or OverflowException
                or ArgumentOutOfRangeException
                or InvalidDataException;

    // The serializer allocates an array as soon as it reads its header. Nested headers that declare more elements than
    // exist would allocate far more than the message's length, so the whole value is validated first.
    private static void CheckComplete(ReadOnlyMemory<byte> bytes)
    {
        var reader = new MessagePackReader(bytes);
        Skip(ref reader);
    }

    /// <summary>Reads past one value. That of the reader itself ends the process when the value is nested deeply enough.</summary>
    public static void Skip(ref MessagePackReader reader)
    {
        Span<long> remaining = stackalloc long[MaxDepth + 1];
        Span<bool> isMap = stackalloc bool[MaxDepth + 1];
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
            var isKey = isMap[depth] && remaining[depth] % 2 == 1;
            // The serializer refuses such a key too, but through a reflection call, for which the runtime keeps 3 KB for ever. Any player
            // could fill a room host's memory.
            if (isKey && type is (MessagePackType.Array or MessagePackType.Map or MessagePackType.Binary))
                throw new InvalidDataException($"a map has a key of the kind {type}");
            if (type is not (MessagePackType.Array or MessagePackType.Map))
            {
                reader.Skip();
                continue;
            }
            if (++depth > MaxDepth)
                throw new InvalidDataException($"values are nested deeper than {MaxDepth}");
            isMap[depth] = type == MessagePackType.Map;
            remaining[depth] = type == MessagePackType.Array ? reader.ReadArrayHeader() : 2L * reader.ReadMapHeader();
        }
    }
}
