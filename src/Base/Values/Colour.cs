/*
 * Holds a colour as four floats and converts it from hue, bytes and hex text, and back to text.
 * Operations return a new value and leave their operands unchanged. Lit and the product do not
 * clamp, so parts can pass 1 until ToByte limits them for ToString. TryParse and ToString share
 * the order red, green, blue, alpha, so written text reads back to within a byte step.
 */
namespace Hexmarch;

using System.Globalization;
using System.Numerics;

/// <summary>A colour of four floats from 0 to 1.</summary>
public readonly record struct Colour(float R, float G, float B, float A = 1)
{
    public static readonly Colour White = new(1, 1, 1);
    public static readonly Colour Black = new(0, 0, 0);
    public static readonly Colour Clear = new(0, 0, 0, 0);

    public Colour WithAlpha(float alpha) => this with { A = alpha };

    /// <summary>Scales the brightness: darker below 1.</summary>
    public Colour Lit(float light) => new(R * light, G * light, B * light, A);

    public Vector4 ToVector() => new(R, G, B, A);

    /// <summary>Multiplies by component, which tints a colour.</summary>
    public static Colour operator *(Colour a, Colour b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static Colour Lerp(Colour from, Colour to, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return new(
            from.R + (to.R - from.R) * t,
            from.G + (to.G - from.G) * t,
            from.B + (to.B - from.B) * t,
            from.A + (to.A - from.A) * t
        );
    }

    /// <summary>All three run from 0 to 1; the hue 0 is red.</summary>
    public static Colour FromHsv(float hue, float saturation, float value)
    {
        // One curve serves all three channels, shifted by the offset. Hue 1/3 at full saturation
        // gives sectors 1, 5 and 3, so only green keeps the value.
        return new(Channel(5), Channel(3), Channel(1));

        float Channel(int offset)
        {
            var sector = (offset + hue * 6) % 6;
            return value * (1 - saturation * Math.Clamp(Math.Min(sector, 4 - sector), 0, 1));
        }
    }

    public static Colour FromBytes(byte r, byte g, byte b, byte a = 255) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    /// <summary>Reads "#rgb", "#rrggbb" or "#rrggbbaa"; the leading "#" may be missing.</summary>
    public static bool TryParse(string? text, out Colour colour)
    {
        // Callers that ignore the result get white for unreadable text.
        colour = White;
        var digits = (text ?? "").AsSpan().Trim().TrimStart('#');
        Span<char> full = stackalloc char[8];
        if (digits.Length == 3)
        {
            // Each digit is doubled: "1af" becomes "11aaff", then "ff" for opaque.
            for (var i = 0; i < 6; i++)
                full[i] = digits[i / 2];
            full[6] = full[7] = 'f';
        }
        else if (digits.Length is 6 or 8)
        {
            // With six digits the last two places stay "ff", so alpha defaults to opaque.
            full.Fill('f');
            digits.CopyTo(full);
        }
        else
        {
            return false;
        }

        if (!uint.TryParse(full, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var bits))
            return false;
        // The first digit pair lies in the highest byte, so red needs the largest shift.
        colour = FromBytes((byte)(bits >> 24), (byte)(bits >> 16), (byte)(bits >> 8), (byte)bits);
        return true;
    }

    /// <summary>"#rrggbbaa".</summary>
    public override string ToString() => $"#{ToByte(R):x2}{ToByte(G):x2}{ToByte(B):x2}{ToByte(A):x2}";

    /// <summary>A part from 0 to 1 as one of 256 steps.</summary>
    public static byte ToByte(float part) => (byte)(Math.Clamp(part, 0, 1) * 255 + 0.5f);
}
