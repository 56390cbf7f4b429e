namespace Hexmarch.Engine.Painting;

public enum TextAlign
{
    Left,
    Center,
    Right,
}

public enum VerticalAlign
{
    Top,
    Middle,
    Bottom,
}

/// <summary>The typography of a text. Colour is not part of it, since a change of colour needs no new layout.</summary>
public readonly record struct TextStyle(float Size)
{
    public bool Bold { get; init; }
    public bool Italic { get; init; }
    public bool Underline { get; init; }

    /// <summary>Height of a line in letter heights.</summary>
    public float LineHeight { get; init; } = 1.35f;

    /// <summary>Extra room after every letter.</summary>
    public float Spacing { get; init; }

    internal float Above => Size * (Fonts.Above + (LineHeight - 1) / 2);
    internal float Below => Size * (Fonts.Below + (LineHeight - 1) / 2);
}

/// <summary>A span of text in one style: a label's own style as inline tags have changed it.</summary>
internal readonly record struct TextSpan(TextStyle Style, Colour? Colour = null, string? Link = null);
