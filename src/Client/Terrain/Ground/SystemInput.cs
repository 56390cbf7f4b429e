namespace Kiv;

using System.Numerics;

/// <summary>Where the player looks, for everything that depends on it.</summary>
public static class SystemInput
{
    /// <summary>The middle of the ground that he sees.</summary>
    public static Vector3 center;

    /// <summary>How far the camera has zoomed out, from 0 on.</summary>
    public static float process;

    /// <summary>How much detail the ground shows: 0 is the nearest view.</summary>
    public static int level;

    /// <summary>A dialog is open: no input reaches the scene. Only the view root sets it.</summary>
    public static bool dialogOpen;

    /// <summary>Which way a phone is held: 3 is landscape left, 4 landscape right.</summary>
    public static int screenOrientation;
}
