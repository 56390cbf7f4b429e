namespace Kiv.Halvex.Logic;

using System.Collections.Concurrent;
using System.Numerics;

/// <summary>Turns a value that MessagePack does not know into bytes, and back.</summary>
public interface SerializeFormatter
{
    byte[] Serialize(object value);
    object? Deserialize(byte[] bytes);
}

/// <summary>
/// The formatters of synchronised values, by exact type and by a one-letter code. Plain values have none.
/// </summary>
public static class SerializeTypes
{
    private static readonly ConcurrentDictionary<Type, SerializeFormatter> ByType = [];
    private static readonly ConcurrentDictionary<string, SerializeFormatter> ByCode = [];

    // Scene objects ("g") are added with the service that knows their type.
    static SerializeTypes()
    {
        Register("2", typeof(Vector2), Vector2SerializeFormatter.instance);
        Register("3", typeof(Vector3), Vector3SerializeFormatter.instance);
        Register("q", typeof(Quaternion), QuaternionSerializeFormatter.instance);
        Register("p", typeof(GamePlayer), PlayerSerializeFormatter.instance);
    }

    public static void Register(Type type, SerializeFormatter formatter) => ByType[type] = formatter;

    public static void Register(string code, Type type, SerializeFormatter formatter) =>
        ByCode[code] = ByType[type] = formatter;

    public static SerializeFormatter? GetFormatter(Type type) => ByType.GetValueOrDefault(type);

    public static SerializeFormatter? GetFormatter(string code) => ByCode.GetValueOrDefault(code);

    public static SerializeFormatter? GetFormatter<T>() => GetFormatter(typeof(T));
}
