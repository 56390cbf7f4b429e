/*
 * Maps each declaration of a style text to a change of an element's inline style. Apply looks the
 * property up in a table of setters; most setters pair a reader, which turns text into a number,
 * length or colour or gives null, with an action that stores the result. Reading joins the two and
 * skips the action on null. Size, Offset, Pixels and SignedPixels are built on it and differ in
 * units and in whether negative values are kept. ReadNumber also serves the renderer for sizes
 * outside the style attribute.
 */
namespace project.core.view;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;
using project.core.view.richtext;

/// <summary>
/// Applies the "style" attribute of a markup tag. It is foreign input: only these properties are known, and numbers are
/// finite and kept within bounds. A value that cannot be read changes nothing.
/// </summary>
public static class StyleApplier
{
    private const float LargestNumber = 10_000;
    private const float LargestFontSize = 400;

    /// <summary>
    /// Size and Offset take pixels or percentages, Pixels and SignedPixels only pixels. Size and
    /// Pixels raise negative values to zero; Offset and SignedPixels keep them. The keyword
    /// properties have no unreadable value: an unknown word selects their default, so any
    /// flex-direction other than "row" means a column.
    /// </summary>
    private static readonly Dictionary<string, Setter> Properties = new()
    {
        ["width"] = Size((style, length) => style.Width = length),
        ["height"] = Size((style, length) => style.Height = length),
        ["top"] = Offset((style, length) => style.Top = length),
        ["left"] = Offset((style, length) => style.Left = length),
        ["right"] = Offset((style, length) => style.Right = length),
        ["bottom"] = Offset((style, length) => style.Bottom = length),
        ["margin"] = SignedPixels((style, pixels) => style.Margin = pixels),
        ["margin-top"] = SignedPixels((style, pixels) => style.MarginTop = pixels),
        ["margin-right"] = SignedPixels((style, pixels) => style.MarginRight = pixels),
        ["margin-bottom"] = SignedPixels((style, pixels) => style.MarginBottom = pixels),
        ["margin-left"] = SignedPixels((style, pixels) => style.MarginLeft = pixels),
        ["padding"] = Pixels((style, pixels) => style.Padding = pixels),
        ["padding-top"] = Pixels((style, pixels) => style.PaddingTop = pixels),
        ["padding-right"] = Pixels((style, pixels) => style.PaddingRight = pixels),
        ["padding-bottom"] = Pixels((style, pixels) => style.PaddingBottom = pixels),
        ["padding-left"] = Pixels((style, pixels) => style.PaddingLeft = pixels),
        ["font-size"] = Pixels((style, pixels) => style.FontSize = Math.Clamp(pixels, 1, LargestFontSize)),
        ["border-radius"] = Pixels((style, pixels) => style.BorderRadius = pixels),
        ["border-width"] = Pixels((style, pixels) => style.BorderWidth = pixels),
        ["border-color"] = Reading(ReadColour, (style, colour) => style.BorderColor = colour),
        ["color"] = Reading(ReadColour, (style, colour) => style.Color = colour),
        ["background-color"] = Reading(ReadColour, (style, colour) => style.BackgroundColor = colour),
        ["opacity"] = Reading(ReadNumber, (style, number) => style.Opacity = Math.Clamp(number, 0, 1)),
        ["flex-grow"] = Reading(ReadNumber, (style, number) => style.FlexGrow = Math.Max(0, number)),
        ["flex-direction"] = (style, word) => style.FlexDirection = word == "row" ? Direction.Row : Direction.Column,
        ["position"] = (style, word) => style.Position = word == "absolute" ? Position.Absolute : Position.Relative,
        ["text-align"] = SetTextAlign,
        ["font-style"] = SetFontStyle,
        ["justify-content"] = (style, word) => style.JustifyContent = ParseJustify(word),
        ["align-items"] = (style, word) => style.AlignItems = ParseAlignItems(word),
    };

    private static readonly Dictionary<string, string> ColourNames = new(StringComparer.OrdinalIgnoreCase)
    {
        ["black"] = "#000000",
        ["white"] = "#ffffff",
        ["grey"] = "#808080",
        ["gray"] = "#808080",
        ["red"] = "#ff0000",
        ["orange"] = "#ffa500",
        ["yellow"] = "#ffff00",
        ["green"] = "#008000",
        ["blue"] = "#0000ff",
        ["purple"] = "#800080",
        ["transparent"] = "#00000000",
    };

    private delegate void Setter(InlineStyle style, string value);

    public static void Apply(Element element, string? styleAttr)
    {
        // Declarations take effect in the order the parser yields them. A later one for the same
        // property replaces the earlier, unless its value cannot be read.
        foreach (var (property, value) in StyleDeclParser.Parse(styleAttr))
        {
            if (Properties.TryGetValue(property, out var set))
                set(element.Style, value);
            else
                PlatformLog.Warning($"[RichText] 不支持的 style 属性已跳过: {property}");
        }
    }

    /// <summary>
    /// Parses a number. "NaN" and "Infinity" are rejected: they would spread through the whole layout.
    /// </summary>
    internal static float? ReadNumber(string text)
    {
        // The invariant culture makes "1.5" mean the same on every device. Group separators are
        // not allowed, so "1,000" gives null. "20000" is cut to 10000, but "1e99" gives null, as
        // it is no finite float.
        var isNumber = float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number);
        return isNumber && float.IsFinite(number) ? Math.Clamp(number, -LargestNumber, LargestNumber) : null;
    }

    /// <summary>
    /// The unit is optional: "12px" and "12" both give 12. Other units stay in the text and make it
    /// unreadable, so "2em" gives null.
    /// </summary>
    private static float? ReadPixels(string text) => ReadNumber(text.Replace("px", ""));

    /// <summary>
    /// "50%" becomes 50 percent, "350%" is cut to 200 percent, and "-30px" becomes -30 pixels.
    /// "auto" gives null and leaves the property as it was.
    /// </summary>
    private static Length? ReadLength(string text)
    {
        var isPercent = text.EndsWith('%');
        if ((isPercent ? ReadNumber(text.TrimEnd('%')) : ReadPixels(text)) is not { } number)
            return null;
        // Percentages multiply from tag to tag, so they get a tighter bound.
        return isPercent ? Length.Percent(Math.Clamp(number, -200, 200)) : new Length(number);
    }

    private static Colour? ReadColour(string text)
    {
        // A known name becomes its hex text, in any letter case; other text passes through
        // unchanged.
        var written = ColourNames.GetValueOrDefault(text, text);
        // Matches exactly four digits after the sign and doubles each, alpha included: "#f80c"
        // becomes "#ff8800cc".
        if (written is ['#', var r, var g, var b, var a])
            written = $"#{r}{r}{g}{g}{b}{b}{a}{a}";
        // Names missing from the table are refused here for want of the "#", whatever the parser
        // might know.
        return written.StartsWith('#') && Colour.TryParse(written, out var colour) ? colour : null;
    }

    private static Setter Reading<T>(Func<string, T?> read, Action<InlineStyle, T> set)
        where T : struct =>
        (style, text) =>
        {
            if (read(text) is { } value)
                set(style, value);
        };

    private static Setter Offset(Action<InlineStyle, Length> set) => Reading(ReadLength, set);

    /// <summary>
    /// Only the value is raised to zero and the unit is kept, so "-20%" becomes 0 percent rather
    /// than being ignored.
    /// </summary>
    private static Setter Size(Action<InlineStyle, Length> set) =>
        Offset((style, length) => set(style, length with { Value = Math.Max(0, length.Value) }));

    private static Setter SignedPixels(Action<InlineStyle, float> set) => Reading(ReadPixels, set);

    private static Setter Pixels(Action<InlineStyle, float> set) =>
        SignedPixels((style, pixels) => set(style, Math.Max(0, pixels)));

    private static void SetTextAlign(InlineStyle style, string word)
    {
        // Set for every word, so any text-align also centres the text vertically.
        style.VerticalAlign = VerticalAlign.Middle;
        style.TextAlign = word switch
        {
            "center" => TextAlign.Center,
            "right" => TextAlign.Right,
            _ => TextAlign.Left,
        };
    }

    /// <summary>
    /// Writes weight and slant together, so each word replaces both: "italic" takes away an earlier
    /// bold, and an unknown word resets the two to normal.
    /// </summary>
    private static void SetFontStyle(InlineStyle style, string word)
    {
        style.FontWeight = word is "bold" or "bold-italic" ? FontWeight.Bold : FontWeight.Normal;
        style.FontStyle = word is "italic" or "bold-italic" ? FontStyle.Italic : FontStyle.Normal;
    }

    /// <summary>
    /// "flex-start" has no case of its own and reaches Start through the default, like any unknown
    /// word.
    /// </summary>
    private static Justify ParseJustify(string word) =>
        word switch
        {
            "center" => Justify.Center,
            "flex-end" => Justify.End,
            "space-between" => Justify.SpaceBetween,
            _ => Justify.Start,
        };

    /// <summary>
    /// Start is the default here too, so stretching happens only when "stretch" is written.
    /// </summary>
    private static Align ParseAlignItems(string word) =>
        word switch
        {
            "center" => Align.Center,
            "flex-end" => Align.End,
            "stretch" => Align.Stretch,
            _ => Align.Start,
        };
}
