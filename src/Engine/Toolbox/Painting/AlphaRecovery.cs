namespace Hexmarch.Engine.Painting;

/// <summary>
/// Finds out how transparent something is that was drawn twice, over white and over black: for cameras and shaders that write no
/// transparency themselves.
/// </summary>
public static class AlphaRecovery
{
    private const int Opaque = 3 * byte.MaxValue;

    /// <summary>Less shows nothing, and its colour would be noise.</summary>
    private const int LeastAlpha = 4;

    public static Picture ExtractAlpha(Picture white, Picture black)
    {
        var pixels = new byte[black.Pixels.Length];
        for (var at = 0; at < pixels.Length; at += 4)
        {
            var overWhite = white.Pixels.AsSpan(at, 3);
            var overBlack = black.Pixels.AsSpan(at, 3);
            var transparency = overWhite[0] - overBlack[0] + overWhite[1] - overBlack[1] + overWhite[2] - overBlack[2];
            var alpha = Math.Min(Opaque - transparency, Opaque);
            if (alpha < LeastAlpha)
                continue;
            for (var channel = 0; channel < 3; channel++)
                pixels[at + channel] = (byte)Math.Min(overBlack[channel] * Opaque / alpha, byte.MaxValue);
            pixels[at + 3] = (byte)(alpha / 3);
        }
        return new(black.Width, black.Height, pixels);
    }
}
