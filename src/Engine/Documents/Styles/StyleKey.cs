/*
 * Numbers the style properties; the numbers serve as indexes into StyleProperty.All and into
 * arrays of values, so the order matters.
 */
namespace Hexmarch.Engine.Documents;

/// <summary>Every property that an element can have. The table in <see cref="StyleProperty"/> says the rest about each.</summary>
public enum StyleKey
{
    Display, Visibility, Position, Overflow,
    /// <summary>
    /// StyleProperty fills Left to Height and MinWidth to MaxHeight as ranges, so a key put between
    /// them would get their defaults.
    /// </summary>
    Left, Top, Right, Bottom, Width, Height, MinWidth, MinHeight, MaxWidth, MaxHeight,
    FlexDirection, FlexWrap, FlexGrow, FlexShrink, FlexBasis,
    JustifyContent, AlignItems, AlignSelf, AlignContent, RowGap, ColumnGap,
    /// <summary>
    /// Sides stay in the order left, top, right, bottom, because callers add 0 to 3 to the first.
    /// </summary>
    MarginLeft, MarginTop, MarginRight, MarginBottom,
    PaddingLeft, PaddingTop, PaddingRight, PaddingBottom,
    BorderLeftWidth, BorderTopWidth, BorderRightWidth, BorderBottomWidth, BorderColor,
    BorderTopLeftRadius, BorderTopRightRadius, BorderBottomRightRadius, BorderBottomLeftRadius,
    BackgroundColor, BackgroundImage, BackgroundSize, BackgroundTint, BoxShadow,
    Opacity, Scale, Rotate, Translate,
    Color, FontSize, FontWeight, FontStyle, TextAlign, VerticalAlign, WhiteSpace, LineHeight, LetterSpacing,
    TextOutlineWidth, TextOutlineColor,
    Transition,
}
