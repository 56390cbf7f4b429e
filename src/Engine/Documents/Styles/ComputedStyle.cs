/*
 * Holds one element's effective values in an array with a slot for each StyleKey and hands them
 * out as typed properties. The array starts from the defaults in StyleProperty and is open to the
 * engine for writing. The properties read and convert a slot each time they are called, so nothing
 * here caches a value or notices a change. Number and Choice read single slots, Sides reads four
 * neighbours, and Text and Box gather several slots for drawing.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>
/// An element's effective style: from style sheets, its parent, its inline style and running transitions.
/// </summary>
public sealed class ComputedStyle
{
    /// <summary>
    /// The spread copies the defaults, so writing to this array changes neither
    /// StyleProperty.Initials nor another element's values.
    /// </summary>
    internal readonly StyleValue[] Values = [.. StyleProperty.Initials];

    internal StyleValue this[StyleKey key] => Values[(int)key];

    public DisplayStyle Display => (DisplayStyle)Choice(StyleKey.Display);
    public Visibility Visibility => (Visibility)Choice(StyleKey.Visibility);
    public Position Position => (Position)Choice(StyleKey.Position);
    public Overflow Overflow => (Overflow)Choice(StyleKey.Overflow);
    public Length Left => this[StyleKey.Left].Length;
    public Length Top => this[StyleKey.Top].Length;
    public Length Right => this[StyleKey.Right].Length;
    public Length Bottom => this[StyleKey.Bottom].Length;
    public Direction FlexDirection => (Direction)Choice(StyleKey.FlexDirection);
    public Wrapping FlexWrap => (Wrapping)Choice(StyleKey.FlexWrap);
    public float FlexGrow => Number(StyleKey.FlexGrow);
    public float FlexShrink => Number(StyleKey.FlexShrink);
    public Length FlexBasis => this[StyleKey.FlexBasis].Length;
    public Justify JustifyContent => (Justify)Choice(StyleKey.JustifyContent);
    public Align AlignItems => (Align)Choice(StyleKey.AlignItems);
    public Align AlignSelf => (Align)Choice(StyleKey.AlignSelf);
    public Align AlignContent => (Align)Choice(StyleKey.AlignContent);
    public float Opacity => Number(StyleKey.Opacity);
    public Vector2 Scale => this[StyleKey.Scale].Pair;
    public float Rotate => Number(StyleKey.Rotate);
    public (Length X, Length Y) Translate => this[StyleKey.Translate].Lengths;
    public Colour Color => this[StyleKey.Color].Colour;
    public Colour BackgroundColor => this[StyleKey.BackgroundColor].Colour;
    public float FontSize => Number(StyleKey.FontSize);
    public TextAlign TextAlign => (TextAlign)Choice(StyleKey.TextAlign);
    public VerticalAlign VerticalAlign => (VerticalAlign)Choice(StyleKey.VerticalAlign);
    public WhiteSpace WhiteSpace => (WhiteSpace)Choice(StyleKey.WhiteSpace);
    internal float TextOutlineWidth => Number(StyleKey.TextOutlineWidth);
    internal Colour TextOutlineColor => this[StyleKey.TextOutlineColor].Colour;
    /// <summary>
    /// Null when the slot holds no shadow.
    /// </summary>
    internal Shadow? Shadow => this[StyleKey.BoxShadow].Thing as Shadow;
    /// <summary>
    /// X, Y, Z and W are the top left, top right, bottom right and bottom left corners, in the
    /// order of the keys.
    /// </summary>
    internal Vector4 Radii => Sides(StyleKey.BorderTopLeftRadius);

    internal TextStyle Text =>
        new(FontSize)
        {
            Bold = Choice(StyleKey.FontWeight) == (int)FontWeight.Bold,
            Italic = Choice(StyleKey.FontStyle) == (int)FontStyle.Italic,
            LineHeight = Number(StyleKey.LineHeight),
            Spacing = Number(StyleKey.LetterSpacing),
        };

    /// <summary>
    /// Built anew at each read, so it is a snapshot that does not follow later changes.
    /// </summary>
    public BoxLook Box
    {
        get
        {
            var border = Sides(StyleKey.BorderLeftWidth);
            // One slot serves both gradients and textures. Each cast below gives null when the
            // slot holds the other kind, and both do when there is no background.
            var background = this[StyleKey.BackgroundImage].Thing;
            return new()
            {
                Fill = BackgroundColor,
                Gradient = background as Gradient,
                Picture = background as Texture,
                Fit = (PictureFit)Choice(StyleKey.BackgroundSize),
                Tint = this[StyleKey.BackgroundTint].Colour,
                Border = new(border.X, border.Y, border.Z, border.W),
                BorderColour = this[StyleKey.BorderColor].Colour,
                Radii = Radii,
                Shadow = Shadow,
            };
        }
    }

    private float Number(StyleKey key) => Values[(int)key].Number;

    /// <summary>
    /// Enumerations are stored as their number: a slot with 1 under Display reads as
    /// DisplayStyle.None. The casts do not check that the number belongs to a member.
    /// </summary>
    private int Choice(StyleKey key) => (int)Values[(int)key].Number;

    /// <summary>
    /// Counts on four consecutive keys: from BorderLeftWidth it reads left, top, right and bottom.
    /// Reordering StyleKey would mix up the sides without an error.
    /// </summary>
    private Vector4 Sides(StyleKey first) =>
        new(Number(first), Number(first + 1), Number(first + 2), Number(first + 3));
}
