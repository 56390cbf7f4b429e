/*
 * Converts text to and from UTF-8 bytes, and kinds of link to and from their names, without
 * keeping state.
 */
namespace Kiv.Halvex.Network;

using System.Diagnostics.CodeAnalysis;
using System.Text;

public static class Extensions
{
    [return: NotNullIfNotNull(nameof(text))]
    public static byte[]? GetBytes(this string? text) => text is null ? null : Encoding.UTF8.GetBytes(text);

    /// <summary>
    /// Bytes that are not valid UTF-8 become U+FFFD instead of throwing, so arbitrary binary data
    /// does not survive the round trip.
    /// </summary>
    [return: NotNullIfNotNull(nameof(bytes))]
    public static string? GetString(this byte[]? bytes) => bytes is null ? null : Encoding.UTF8.GetString(bytes);

    /// <summary>The name by which a kind of link is asked for and granted.</summary>
    public static string Protocol(this ProtocolType type) =>
        type switch
        {
            ProtocolType.Safe => "websocket",
            ProtocolType.Speed => "udp",
            _ => "tcp",
        };

    /// <summary>
    /// Matching is exact: "tcp", null, "UDP" and unknown names all fall through to Default without
    /// an error.
    /// </summary>
    public static ProtocolType ToProtocol(this string? name) =>
        name switch
        {
            "websocket" => ProtocolType.Safe,
            "udp" => ProtocolType.Speed,
            _ => ProtocolType.Default,
        };
}
