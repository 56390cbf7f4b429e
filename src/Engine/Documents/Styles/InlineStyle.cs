/*
 * Keeps a list of the keys and values that code has set on one element. The typed setters, the
 * setters for four sides and Read go through Set, which marks the owner when something has
 * changed. The getters look a key up with Get, or with Choice for enumerations. ApplyTo writes the
 * list over an array of values indexed by StyleKey. A key that is not in the list is unset, which
 * differs from a key set to zero.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>
/// An element's inline style. It wins over every style sheet, and null removes a value. Reading gives what code has
/// set; the effective value is in <see cref="Element.Computed"/>.
/// </summary>
public sealed class InlineStyle(Element owner)
{
    /// <summary>
    /// Holds at most one entry for a key, because Set replaces an entry it finds. Lookups walk the
    /// list from its start.
    /// </summary>
    private readonly List<(StyleKey Key, StyleValue Value)> _values = [];

    public DisplayStyle? Display
    {
        get => Choice<DisplayStyle>(StyleKey.Display);
        // The cast carries the enumeration as its number and keeps null as null: None is stored as
        // 1, Flex as 0, and null removes the entry.
        set => Set(StyleKey.Display, (float?)value);
    }
    public Visibility? Visibility
    {
        get => Choice<Visibility>(StyleKey.Visibility);
        set => Set(StyleKey.Visibility, (float?)value);
    }
    public Position? Position
    {
        get => Choice<Position>(StyleKey.Position);
        set => Set(StyleKey.Position, (float?)value);
    }
    public Overflow? Overflow
    {
        get => Choice<Overflow>(StyleKey.Overflow);
        set => Set(StyleKey.Overflow, (float?)value);
    }

    public Length? Left
    {
        // Null means that nothing was set, while a set Length.Auto comes back as a length whose
        // IsAuto is true.
        get => Get(StyleKey.Left)?.Length;
        set => Set(StyleKey.Left, value);
    }
    public Length? Top
    {
        get => Get(StyleKey.Top)?.Length;
        set => Set(StyleKey.Top, value);
    }
    public Length? Right
    {
        get => Get(StyleKey.Right)?.Length;
        set => Set(StyleKey.Right, value);
    }
    public Length? Bottom
    {
        get => Get(StyleKey.Bottom)?.Length;
        set => Set(StyleKey.Bottom, value);
    }
    public Length? Width
    {
        get => Get(StyleKey.Width)?.Length;
        // Length.Auto is a value like any other here and still beats a width from a style sheet;
        // only null gives way to it.
        set => Set(StyleKey.Width, value);
    }
    public Length? Height
    {
        get => Get(StyleKey.Height)?.Length;
        set => Set(StyleKey.Height, value);
    }
    public Length? MinWidth
    {
        get => Get(StyleKey.MinWidth)?.Length;
        set => Set(StyleKey.MinWidth, value);
    }
    public Length? MinHeight
    {
        get => Get(StyleKey.MinHeight)?.Length;
        set => Set(StyleKey.MinHeight, value);
    }
    public Length? MaxWidth
    {
        get => Get(StyleKey.MaxWidth)?.Length;
        set => Set(StyleKey.MaxWidth, value);
    }
    public Length? MaxHeight
    {
        get => Get(StyleKey.MaxHeight)?.Length;
        set => Set(StyleKey.MaxHeight, value);
    }

    public Direction? FlexDirection
    {
        get => Choice<Direction>(StyleKey.FlexDirection);
        set => Set(StyleKey.FlexDirection, (float?)value);
    }
    public Wrapping? FlexWrap
    {
        get => Choice<Wrapping>(StyleKey.FlexWrap);
        set => Set(StyleKey.FlexWrap, (float?)value);
    }
    public float? FlexGrow
    {
        get => Get(StyleKey.FlexGrow)?.Number;
        // Zero is stored, not taken as unset, so it can switch off growth that a style sheet asks
        // for.
        set => Set(StyleKey.FlexGrow, value);
    }
    public float? FlexShrink
    {
        get => Get(StyleKey.FlexShrink)?.Number;
        set => Set(StyleKey.FlexShrink, value);
    }
    public Length? FlexBasis
    {
        get => Get(StyleKey.FlexBasis)?.Length;
        set => Set(StyleKey.FlexBasis, value);
    }
    public Justify? JustifyContent
    {
        get => Choice<Justify>(StyleKey.JustifyContent);
        set => Set(StyleKey.JustifyContent, (float?)value);
    }
    public Align? AlignItems
    {
        get => Choice<Align>(StyleKey.AlignItems);
        set => Set(StyleKey.AlignItems, (float?)value);
    }
    public Align? AlignSelf
    {
        get => Choice<Align>(StyleKey.AlignSelf);
        // Align.Auto is stored as 0 and leaves the choice to the parent, whereas null leaves it to
        // the style sheets.
        set => Set(StyleKey.AlignSelf, (float?)value);
    }

    public Length? MarginLeft
    {
        get => Get(StyleKey.MarginLeft)?.Length;
        set => Set(StyleKey.MarginLeft, value);
    }
    public Length? MarginTop
    {
        get => Get(StyleKey.MarginTop)?.Length;
        set => Set(StyleKey.MarginTop, value);
    }
    public Length? MarginRight
    {
        get => Get(StyleKey.MarginRight)?.Length;
        set => Set(StyleKey.MarginRight, value);
    }
    public Length? MarginBottom
    {
        get => Get(StyleKey.MarginBottom)?.Length;
        set => Set(StyleKey.MarginBottom, value);
    }
    public Length? PaddingLeft
    {
        get => Get(StyleKey.PaddingLeft)?.Length;
        set => Set(StyleKey.PaddingLeft, value);
    }
    public Length? PaddingTop
    {
        get => Get(StyleKey.PaddingTop)?.Length;
        set => Set(StyleKey.PaddingTop, value);
    }
    public Length? PaddingRight
    {
        get => Get(StyleKey.PaddingRight)?.Length;
        set => Set(StyleKey.PaddingRight, value);
    }
    public Length? PaddingBottom
    {
        get => Get(StyleKey.PaddingBottom)?.Length;
        set => Set(StyleKey.PaddingBottom, value);
    }

    // All four sides or corners at once.
    public Length? Margin
    {
        // There is no getter, since the four sides may differ. The last write wins for each side:
        // Margin = 8 and then MarginTop = 0 leaves 8, 0, 8, 8 for left, top, right and bottom; in
        // the other order all four are 8.
        set => SetFour(StyleKey.MarginLeft, value);
    }
    public Length? Padding
    {
        set => SetFour(StyleKey.PaddingLeft, value);
    }
    public float? BorderWidth
    {
        set => SetFour(StyleKey.BorderLeftWidth, value);
    }
    public float? BorderRadius
    {
        // Runs through the corners clockwise from the top left; null removes all four.
        set => SetFour(StyleKey.BorderTopLeftRadius, value);
    }

    public Colour? BorderColor
    {
        get => Get(StyleKey.BorderColor)?.Colour;
        set => Set(StyleKey.BorderColor, value);
    }
    public Colour? BackgroundColor
    {
        get => Get(StyleKey.BackgroundColor)?.Colour;
        set => Set(StyleKey.BackgroundColor, value);
    }
    public Colour? BackgroundTint
    {
        get => Get(StyleKey.BackgroundTint)?.Colour;
        set => Set(StyleKey.BackgroundTint, value);
    }
    public PictureFit? BackgroundSize
    {
        get => Choice<PictureFit>(StyleKey.BackgroundSize);
        set => Set(StyleKey.BackgroundSize, (float?)value);
    }

    /// <summary>The picture that fills the box. Null leaves it to the style sheets, as everywhere.</summary>
    public Texture? BackgroundImage
    {
        // Also null when the entry holds something other than a texture, such as a gradient, so
        // null here does not prove that the key is unset.
        get => Get(StyleKey.BackgroundImage)?.Thing as Texture;
        // A null texture has to become a null StyleValue, because Set removes an entry only for
        // that. A StyleValue wrapped around nothing would stay in the list and hide the picture of
        // a style sheet.
        set => Set(StyleKey.BackgroundImage, value is null ? null : new StyleValue(value));
    }

    public float? Opacity
    {
        get => Get(StyleKey.Opacity)?.Number;
        set => Set(StyleKey.Opacity, value);
    }
    public Vector2? Scale
    {
        get => Get(StyleKey.Scale)?.Pair;
        set => Set(StyleKey.Scale, value);
    }

    /// <summary>Degrees clockwise about the middle.</summary>
    public float? Rotate
    {
        get => Get(StyleKey.Rotate)?.Number;
        set => Set(StyleKey.Rotate, value);
    }

    /// <summary>Moves what is drawn without touching the layout; percent are parts of the element's own size.</summary>
    public (Length X, Length Y)? Translate
    {
        get => Get(StyleKey.Translate)?.Lengths;
        set => Set(StyleKey.Translate, value);
    }

    public Colour? Color
    {
        get => Get(StyleKey.Color)?.Colour;
        set => Set(StyleKey.Color, value);
    }
    public float? FontSize
    {
        get => Get(StyleKey.FontSize)?.Number;
        set => Set(StyleKey.FontSize, value);
    }
    public FontWeight? FontWeight
    {
        get => Choice<FontWeight>(StyleKey.FontWeight);
        set => Set(StyleKey.FontWeight, (float?)value);
    }
    public FontStyle? FontStyle
    {
        get => Choice<FontStyle>(StyleKey.FontStyle);
        set => Set(StyleKey.FontStyle, (float?)value);
    }
    public TextAlign? TextAlign
    {
        get => Choice<TextAlign>(StyleKey.TextAlign);
        set => Set(StyleKey.TextAlign, (float?)value);
    }
    public VerticalAlign? VerticalAlign
    {
        get => Choice<VerticalAlign>(StyleKey.VerticalAlign);
        set => Set(StyleKey.VerticalAlign, (float?)value);
    }
    public WhiteSpace? WhiteSpace
    {
        get => Choice<WhiteSpace>(StyleKey.WhiteSpace);
        set => Set(StyleKey.WhiteSpace, (float?)value);
    }

    /// <summary>Declarations as in a style sheet: "width: 20px; color: #fff".</summary>
    internal void Read(string declarations)
    {
        // Adds to what is already set and clears nothing first. If a key comes twice, the later
        // value replaces the earlier one.
        foreach (var (key, value) in StyleReader.ReadAll(declarations))
            Set(key, value);
    }

    /// <summary>
    /// Returns the stored value without looking at style sheets, parents or defaults; null if the
    /// key is unset.
    /// </summary>
    internal StyleValue? Get(StyleKey key)
    {
        foreach (var (set, value) in _values)
        {
            if (set == key)
                return value;
        }

        return null;
    }

    /// <summary>
    /// Adds, replaces or removes the entry of a key, and marks the owner only if the list has
    /// changed. Setting Opacity to 0.5 twice adds an entry and marks the first time, then returns
    /// early the second time, so code may set the same value in every frame without causing new
    /// style work.
    /// </summary>
    internal void Set(StyleKey key, StyleValue? value)
    {
        // Gives -1 if the key has no entry.
        var at = _values.FindIndex(set => set.Key == key);
        if (value is { } given)
        {
            if (at < 0)
                _values.Add((key, given));
            else if (_values[at].Value == given)
                return;
            else
                _values[at] = (key, given);
        }
        else if (at < 0)
        {
            // Removing what was never set changes nothing, so the owner is not marked.
            return;
        }
        else
        {
            _values.RemoveAt(at);
        }

        // Computed values are not touched here. They follow when styles are next resolved, which
        // Panel.Update does while its root is marked stale.
        owner.MarkStyle(Stale.Style);
    }

    /// <summary>
    /// Overwrites only the slots of set keys and leaves the others as they are. It has to run after
    /// the style sheets' values are in the array, or those would replace the inline ones. The array
    /// needs a slot for each StyleKey.
    /// </summary>
    internal void ApplyTo(StyleValue[] values)
    {
        foreach (var (key, value) in _values)
            values[(int)key] = value;
    }

    /// <summary>
    /// A generic T cannot be cast from an int directly, hence Enum.ToObject. It accepts numbers
    /// that no member has.
    /// </summary>
    private T? Choice<T>(StyleKey key)
        where T : struct, Enum => Get(key) is { } value ? (T)Enum.ToObject(typeof(T), (int)value.Number) : null;

    /// <summary>
    /// Relies on the four keys standing next to each other in StyleKey: from PaddingLeft, the
    /// offsets 0 to 3 reach left, top, right and bottom. Null removes each of them.
    /// </summary>
    private void SetFour(StyleKey first, StyleValue? value)
    {
        for (var i = 0; i < 4; i++)
            Set(first + i, value);
    }
}
