namespace Kiv.Halvex.Network;

using Hexmarch;
using MessagePack;
using MessagePack.Resolvers;

/// <summary>MessagePack as it travels between peers. Everything that comes from a socket is decoded here.</summary>
public static class Wire
{
    private static readonly MessagePackSerializerOptions Options = MessagePackSerializerOptions
        .Standard.WithResolver(CompositeResolver.Create(GeneratedResolver.Instance, StandardResolver.Instance))
        .WithSecurity(MessagePackSecurity.UntrustedData);

    private static readonly MessagePackSerializerOptions ShortOptions = Options.WithResolver(
        CompositeResolver.Create([new ShortNumbers()], [Options.Resolver])
    );

    public static byte[] Encode<T>(T value) => MessagePackSerializer.Serialize(value, Options);

    /// <summary>Whole numbers take their shortest form, whatever their type: for readers that accept every width.</summary>
    public static byte[] EncodeShort(object?[] values) => MessagePackSerializer.Serialize(values, ShortOptions);

    public static void Encode<T>(Stream stream, T value) => MessagePackSerializer.Serialize(stream, value, Options);

    /// <summary>Nil gives null.</summary>
    /// <exception cref="InvalidDataException">The bytes are no <typeparamref name="T"/>.</exception>
    public static T? Decode<T>(ReadOnlyMemory<byte> bytes) => UntrustedPack.Read<T>(bytes, Options);

    public static T? Decode<T>(Stream stream)
    {
        using var rest = new MemoryStream();
        stream.CopyTo(rest);
        return Decode<T>(rest.ToArray());
    }

    /// <summary>As <see cref="Decode{T}(ReadOnlyMemory{byte})"/>, but nil is an error too.</summary>
    public static T Require<T>(ReadOnlyMemory<byte> bytes) =>
        Decode<T>(bytes) ?? throw new InvalidDataException($"nil instead of a {typeof(T).Name}");
}
