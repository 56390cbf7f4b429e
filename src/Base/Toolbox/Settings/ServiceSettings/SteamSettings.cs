/*
 * Holds one unsigned application ID, 0 until it is set.
 */
namespace Kiv;

public sealed class SteamSettings
{
    public uint AppId;
}
