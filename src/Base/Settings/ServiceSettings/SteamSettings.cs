/*
 * Holds the Steam application id, which is 0 until set.
 */
namespace Kiv;

using Hexmarch;

public sealed class SteamSettings
{
    public uint AppId;
}
