/*
 * Turns vectors, rotations, scene objects, players and ground positions into bytes and back, with
 * one shared instance per formatter. Vectors and rotations go through Floats, which fixes the byte
 * order and checks the length. Scene objects and players are sent as ids and looked up again in
 * ObjectSync, so the receiver must know them. Positions are rounded to scaled whole numbers, so
 * both ends need the same accuracy setting.
 */
namespace Kiv.Halvex.Logic;

using System.Buffers.Binary;
using System.Numerics;
using global::Core;
using Kiv.Halvex.Network;

public sealed class Vector2SerializeFormatter : SerializeFormatter
{
    public static readonly Vector2SerializeFormatter instance = new();

    public byte[] Serialize(object value)
    {
        var vector = (Vector2)value;
        return Floats.Write(vector.X, vector.Y);
    }

    /// <summary>
    /// Needs at least 8 bytes; extra bytes are ignored.
    /// </summary>
    public object Deserialize(byte[] bytes) => new Vector2(Floats.At(bytes, 0), Floats.At(bytes, 1));
}

public sealed class Vector3SerializeFormatter : SerializeFormatter
{
    public static readonly Vector3SerializeFormatter instance = new();

    public byte[] Serialize(object value)
    {
        var vector = (Vector3)value;
        return Floats.Write(vector.X, vector.Y, vector.Z);
    }

    public object Deserialize(byte[] bytes) =>
        new Vector3(Floats.At(bytes, 0), Floats.At(bytes, 1), Floats.At(bytes, 2));
}

/// <summary>W comes first.</summary>
public sealed class QuaternionSerializeFormatter : SerializeFormatter
{
    public static readonly QuaternionSerializeFormatter instance = new();

    public byte[] Serialize(object value)
    {
        var rotation = (Quaternion)value;
        return Floats.Write(rotation.W, rotation.X, rotation.Y, rotation.Z);
    }

    /// <summary>
    /// The constructor takes X, Y, Z, W while the bytes start with W, hence the order 1, 2, 3, 0.
    /// </summary>
    public object Deserialize(byte[] bytes) =>
        new Quaternion(Floats.At(bytes, 1), Floats.At(bytes, 2), Floats.At(bytes, 3), Floats.At(bytes, 0));
}

/// <summary>A scene object travels as the network id of its entity.</summary>
public sealed class SceneObjectSerializeFormatter : SerializeFormatter
{
    public static readonly SceneObjectSerializeFormatter instance = new();

    public byte[] Serialize(object value) => Wire.Encode(ConnectManager.ObjectSync.NetworkIdOf(value));

    /// <summary>
    /// The result may be null, so callers must allow for an object that is not found.
    /// </summary>
    public object? Deserialize(byte[] bytes) => ConnectManager.ObjectSync.FindSceneObject(Wire.Decode<uint>(bytes));
}

/// <summary>A player travels as his user id.</summary>
public sealed class PlayerSerializeFormatter : SerializeFormatter
{
    public static readonly PlayerSerializeFormatter instance = new();

    public byte[] Serialize(object value) => Wire.Encode(((GamePlayer)value).UserId);

    public object? Deserialize(byte[] bytes) => ConnectManager.ObjectSync.GetPlayer(Wire.Require<string>(bytes));
}

/// <summary>
/// A position on the ground in two to eight bytes: x and z, to as many decimal places as the settings say.
/// </summary>
public sealed class PositionSerializeFormatter : SerializeFormatter
{
    public static readonly PositionSerializeFormatter instance = new();

    /// <summary>
    /// Worked out anew at each use. Without settings the power is 0 and the scale 1, which keeps
    /// whole units.
    /// </summary>
    private static double Scale => Math.Pow(10, ConnectManager.ServerSettings?.PositionAccuracy ?? 0);

    public byte[] Serialize(object value)
    {
        var position = (Vector3)value;
        // With an accuracy of 2, an X of 12.347 becomes 1235 and is read back as 12.35. The height
        // is dropped. A scaled value outside the range of an int throws an OverflowException.
        return SerializeByte.Int2Byte(Convert.ToInt32(position.X * Scale), Convert.ToInt32(position.Z * Scale));
    }

    public object Deserialize(byte[] bytes)
    {
        var scaled = SerializeByte.Byte2Vector(bytes);
        // The second number is z, although the vector calls it Y; the height comes back as 0.
        return new Vector3(scaled.X / (float)Scale, 0, scaled.Y / (float)Scale);
    }
}

/// <summary>
/// Little-endian whatever the machine, four bytes a value, so the value at index 2 starts at byte
/// 8.
/// </summary>
file static class Floats
{
    public static byte[] Write(params ReadOnlySpan<float> values)
    {
        var bytes = new byte[values.Length * sizeof(float)];
        for (var index = 0; index < values.Length; index++)
            BinaryPrimitives.WriteSingleLittleEndian(bytes.AsSpan(index * sizeof(float)), values[index]);
        return bytes;
    }

    /// <summary>
    /// Index 1 needs 8 bytes. Shorter data throws InvalidDataException here instead of a range
    /// error from the span.
    /// </summary>
    public static float At(byte[] bytes, int index) =>
        bytes.Length >= (index + 1) * sizeof(float)
            ? BinaryPrimitives.ReadSingleLittleEndian(bytes.AsSpan(index * sizeof(float)))
            : throw new InvalidDataException($"{bytes.Length} bytes are too few for their value");
}
