namespace Kiv;

using System.Text;
using Hexmarch;

/// <summary>
/// Turns the records of rooms and players into the bytes that rooms carry, and back. The game installs its own compact
/// forms; without them the bytes are JSON text.
/// </summary>
public static class RoomDataSerializer
{
    public static Func<Json, byte[]>? SerializeRoom { get; set; }
    public static Func<byte[], Json?>? DeserializeRoom { get; set; }
    public static Func<Json, byte[]>? SerializePlayer { get; set; }
    public static Func<byte[], Json?>? DeserializePlayer { get; set; }

    public static byte[] EncodeRoom(Json data) => (SerializeRoom ?? DefaultSerialize)(data);

    public static Json? DecodeRoom(byte[] bytes) => (DeserializeRoom ?? DefaultDeserialize)(bytes);

    public static byte[] EncodePlayer(Json data) => (SerializePlayer ?? DefaultSerialize)(data);

    public static Json? DecodePlayer(byte[] bytes) => (DeserializePlayer ?? DefaultDeserialize)(bytes);

    public static byte[] DefaultSerialize(Json data) => Encoding.UTF8.GetBytes(data.ToString());

    /// <summary>Null when the bytes are no JSON object.</summary>
    public static Json? DefaultDeserialize(byte[] bytes) =>
        Json.TryParse(Encoding.UTF8.GetString(bytes), out var data) && data.IsObject ? data : null;
}
