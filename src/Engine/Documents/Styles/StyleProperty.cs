/*
 * Builds the table that describes each style property, indexed by the number of its StyleKey. The
 * static constructor fills All through Add and AddChoice, then derives Initials and InheritedKeys
 * from it, so both follow the order of the enumeration. ComputedStyle copies Initials for a new
 * element. Words turns a key's name into the spelling used in style sheets.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>What has to be done again when a property changes.</summary>
[Flags]
internal enum Affects : byte
{
    /// <summary>
    /// The values are separate bits, so one property can ask for several kinds of work, as Display
    /// does with Layout and Place.
    /// </summary>
    Nothing = 0,
    Paint = 1,
    Place = 2,
    Layout = 4,
    Text = 8,
    Opacity = 16,
}

/// <summary>How a property's value is written in a style sheet.</summary>
internal enum Form : byte
{
    Number,
    Length,
    Colour,
    Choice,
    Pair,
    Lengths,
    Degrees,
    Picture,
    Shadow,
    Transition,
}

/// <summary>
/// One line for each property: its default, its syntax, what a change invalidates, and whether it is inherited.
/// </summary>
internal sealed record StyleProperty(
    StyleKey Key,
    StyleValue Initial,
    Form Form,
    Affects Affects,
    bool Inherited = false,
    Type? Choices = null
)
{
    /// <summary>
    /// Created before the static constructor's body runs, so Add can write to it at once. A slot
    /// stays null until its key is added.
    /// </summary>
    public static readonly StyleProperty[] All = new StyleProperty[Enum.GetValues<StyleKey>().Length];
    public static readonly StyleValue[] Initials;
    public static readonly StyleKey[] InheritedKeys;

    /// <summary>The name in style sheets: "flex-direction".</summary>
    public string Name { get; } = Words.Dashed(Key.ToString());

    /// <summary>
    /// A new key needs a line here. If a key is added twice, the later line replaces the earlier
    /// one.
    /// </summary>
    static StyleProperty()
    {
        // Each of these is the left side, the first of four neighbouring keys, so adding 0 to 3
        // reaches the top, right and bottom as well.
        foreach (var sides in new[] { StyleKey.MarginLeft, StyleKey.PaddingLeft, StyleKey.BorderLeftWidth })
        {
            for (var i = 0; i < 4; i++)
                Add(sides + i, 0, Form.Length, Affects.Layout | Affects.Paint);
        }

        // Covers six keys: the four offsets, then Width and Height.
        for (var key = StyleKey.Left; key <= StyleKey.Height; key++)
            Add(key, Length.Auto, Form.Length, Affects.Layout);
        for (var key = StyleKey.MinWidth; key <= StyleKey.MaxHeight; key++)
            Add(key, Length.Auto, Form.Length, Affects.Layout);
        for (var i = 0; i < 4; i++)
            Add(StyleKey.BorderTopLeftRadius + i, 0, Form.Length, Affects.Paint);

        // Without an initial argument a choice starts at number 0, its enumeration's first member:
        // Flex here, Visible for Visibility, Column for FlexDirection. Reordering those members
        // changes the defaults.
        AddChoice<DisplayStyle>(StyleKey.Display, Affects.Layout | Affects.Place);
        AddChoice<Visibility>(StyleKey.Visibility, Affects.Place, inherited: true);
        AddChoice<Position>(StyleKey.Position, Affects.Layout);
        AddChoice<Overflow>(StyleKey.Overflow, Affects.Layout | Affects.Place);
        AddChoice<Direction>(StyleKey.FlexDirection, Affects.Layout);
        AddChoice<Wrapping>(StyleKey.FlexWrap, Affects.Layout);
        AddChoice<Justify>(StyleKey.JustifyContent, Affects.Layout);
        // Needs its own default because number 0 is Align.Auto, which would point to the parent;
        // Stretch is 1. AlignSelf keeps Auto for just that reason.
        AddChoice<Align>(StyleKey.AlignItems, Affects.Layout, initial: (int)Align.Stretch);
        AddChoice<Align>(StyleKey.AlignSelf, Affects.Layout);
        AddChoice<Align>(StyleKey.AlignContent, Affects.Layout, initial: (int)Align.Stretch);
        Add(StyleKey.FlexGrow, 0, Form.Number, Affects.Layout);
        Add(StyleKey.FlexShrink, 1, Form.Number, Affects.Layout);
        Add(StyleKey.FlexBasis, Length.Auto, Form.Length, Affects.Layout);
        Add(StyleKey.RowGap, 0, Form.Length, Affects.Layout);
        Add(StyleKey.ColumnGap, 0, Form.Length, Affects.Layout);
        Add(StyleKey.GridColumns, 0, Form.Number, Affects.Layout);
        Add(StyleKey.GridCell, 0, Form.Length, Affects.Layout);

        Add(StyleKey.BorderColor, Colour.Black, Form.Colour, Affects.Paint);
        Add(StyleKey.BackgroundColor, Colour.Clear, Form.Colour, Affects.Paint);
        Add(StyleKey.BackgroundImage, default, Form.Picture, Affects.Paint);
        AddChoice<PictureFit>(StyleKey.BackgroundSize, Affects.Paint, initial: (int)PictureFit.Contain);
        Add(StyleKey.BackgroundTint, Colour.White, Form.Colour, Affects.Paint);
        Add(StyleKey.BoxShadow, default, Form.Shadow, Affects.Place);
        Add(StyleKey.Opacity, 1, Form.Number, Affects.Opacity);
        Add(StyleKey.Scale, Vector2.One, Form.Pair, Affects.Place);
        Add(StyleKey.Rotate, 0, Form.Degrees, Affects.Place);
        Add(StyleKey.Translate, ((Length)0, (Length)0), Form.Lengths, Affects.Place);

        // Most of the text properties from here on are inherited, so that a colour or font size
        // set on a container can reach the labels inside it.
        Add(StyleKey.Color, Colour.Black, Form.Colour, Affects.Paint, inherited: true);
        Add(StyleKey.FontSize, 24, Form.Length, Affects.Text, inherited: true);
        Add(StyleKey.LineHeight, 1.35f, Form.Number, Affects.Text, inherited: true);
        Add(StyleKey.LetterSpacing, 0, Form.Length, Affects.Text, inherited: true);
        AddChoice<FontWeight>(StyleKey.FontWeight, Affects.Text, inherited: true);
        AddChoice<FontStyle>(StyleKey.FontStyle, Affects.Text, inherited: true);
        AddChoice<WhiteSpace>(StyleKey.WhiteSpace, Affects.Text, inherited: true);
        AddChoice<TextAlign>(StyleKey.TextAlign, Affects.Paint, inherited: true);
        AddChoice<VerticalAlign>(StyleKey.VerticalAlign, Affects.Paint, inherited: true);
        Add(StyleKey.TextOutlineWidth, 0, Form.Length, Affects.Place, inherited: true);
        Add(StyleKey.TextOutlineColor, Colour.Black, Form.Colour, Affects.Paint, inherited: true);
        Add(StyleKey.Transition, default, Form.Transition, Affects.Nothing);

        // Must come after the last Add: a slot still null would throw here, and the type could
        // then not be used at all.
        Initials = [.. All.Select(property => property.Initial)];
        InheritedKeys = [.. All.Where(property => property.Inherited).Select(property => property.Key)];
    }

    /// <summary>
    /// Places the entry by its key, so the order of the calls above does not matter. Choices stays
    /// null for these forms.
    /// </summary>
    private static void Add(StyleKey key, StyleValue initial, Form form, Affects affects, bool inherited = false) =>
        All[(int)key] = new(key, initial, form, affects, inherited);

    /// <summary>
    /// Takes the default as the member's number and records T, so that the entry knows which
    /// enumeration its keywords belong to.
    /// </summary>
    private static void AddChoice<T>(StyleKey key, Affects affects, int initial = 0, bool inherited = false)
        where T : struct, Enum => All[(int)key] = new(key, initial, Form.Choice, affects, inherited, typeof(T));
}

internal static class Words
{
    /// <summary>"FlexDirection" becomes "flex-direction".</summary>
    public static string Dashed(string name) =>
        string.Concat(
            name.Select(
                (letter, i) =>
                {
                    // The first letter gets no dash, so "Opacity" becomes "opacity" and not
                    // "-opacity". Each later capital gets one: "MinWidth" becomes "min-width".
                    var dash = i > 0 && char.IsUpper(letter) ? "-" : "";
                    return dash + char.ToLowerInvariant(letter);
                }
            )
        );
}
