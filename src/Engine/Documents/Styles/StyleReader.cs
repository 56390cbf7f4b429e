/*
 * Turns the text of style declarations into pairs of a StyleKey and a StyleValue. Read looks a
 * name up as a single property and then as a group, whose text is rearranged until there is one
 * part for each key. Value then reads each part by the Form of its property, with small readers
 * for numbers, lengths, colours, pictures, shadows and transitions. Apart from the two lookup
 * tables nothing is kept between calls; results go into the list that the caller passes in.
 */
namespace Hexmarch.Engine.Documents;

using System.Globalization;
using System.Numerics;
using Hexmarch.Engine.Painting;
using Kiv;

/// <summary>
/// Reads the value of a declaration, for example "4px 8px" for "padding". An invalid value throws a
/// <see cref="FormatException"/> that says why.
/// </summary>
internal static class StyleReader
{
    /// <summary>Names that set several properties at once.</summary>
    private static readonly Dictionary<string, StyleKey[]> Groups = new()
    {
        ["margin"] = Four(StyleKey.MarginLeft),
        ["padding"] = Four(StyleKey.PaddingLeft),
        ["border-width"] = Four(StyleKey.BorderLeftWidth),
        ["border-radius"] = Four(StyleKey.BorderTopLeftRadius),
        ["gap"] = [StyleKey.RowGap, StyleKey.ColumnGap],
        ["flex"] = [StyleKey.FlexGrow, StyleKey.FlexShrink, StyleKey.FlexBasis],
        ["border"] = [.. Four(StyleKey.BorderLeftWidth), StyleKey.BorderColor],
        ["text-outline"] = [StyleKey.TextOutlineWidth, StyleKey.TextOutlineColor],
    };

    private static readonly Dictionary<string, StyleProperty> Properties = StyleProperty.All.ToDictionary(property =>
        property.Name
    );

    /// <summary>
    /// Counts on from the first key, so the four keys must stand next to each other in StyleKey, in
    /// the order that Read asks of Around: left, top, right, bottom for sides, and clockwise from
    /// the top left for corners.
    /// </summary>
    private static StyleKey[] Four(StyleKey first) => [first, first + 1, first + 2, first + 3];

    /// <summary>Several declarations: "width: 20px; color: #fff".</summary>
    public static List<(StyleKey Key, StyleValue Value)> ReadAll(string declarations)
    {
        var values = new List<(StyleKey Key, StyleValue Value)>();
        foreach (
            var line in declarations.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
        )
        {
            // Only the first colon divides, so a value may hold colons itself. A line without one
            // gives a single part and throws.
            if (line.Split(':', 2, StringSplitOptions.TrimEntries) is not [var name, var text])
                throw new FormatException($"\"{line}\" is no declaration, write name: value");
            Read(name, text, values);
        }
        return values;
    }

    public static void Read(string name, string text, List<(StyleKey, StyleValue)> into)
    {
        if (Properties.TryGetValue(name, out var property))
        {
            into.Add((property.Key, Value(property, text)));
            return;
        }
        if (!Groups.TryGetValue(name, out var keys))
        {
            throw new FormatException(
                $"there is no property \"{name}\"{Spelling.Hint(name, Properties.Keys.Concat(Groups.Keys))}"
            );
        }

        // Each branch brings the parts to one per key, in the order of the group's keys. "border:
        // 1px #fff" becomes 1px four times and then #fff; "gap: 8px" becomes 8px twice.
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (name == "flex")
            parts = Flex(parts);
        else if (name == "border")
            parts = [parts[0], parts[0], parts[0], parts[0], string.Join(' ', parts[1..])];
        else if (name == "border-radius")
            parts = Around(parts, 0, 1, 2, 3);
        else if (keys.Length == 4)
            parts = Around(parts, 3, 0, 1, 2);
        else if (parts.Length == 1)
            parts = [parts[0], parts[0]];
        // Around and Flex hand back a count they can't use unchanged, so that it is refused here:
        // "margin: 1px 2px 3px 4px 5px" still has five parts for four keys.
        if (parts.Length != keys.Length)
            throw new FormatException($"\"{text}\" has too many or too few values for {name}");
        // A key's number is also its index in StyleProperty.All, so both must keep the same order.
        for (var i = 0; i < keys.Length; i++)
            into.Add((keys[i], Value(StyleProperty.All[(int)keys[i]], parts[i])));
    }

    /// <summary>One to four values, written clockwise from the top (or the top left corner), in our order.</summary>
    private static string[] Around(string[] parts, params ReadOnlySpan<int> order)
    {
        if (parts.Length is 0 or > 4)
            return parts;
        // A missing value is taken from the opposite side, or else from the first. "4px 8px" gives
        // top 4, right 8, bottom 4, left 8; with the order 3, 0, 1, 2 it leaves as left 8, top 4,
        // right 8, bottom 4.
        string[] all =
        [
            parts[0],
            parts.ElementAtOrDefault(1) ?? parts[0],
            parts.ElementAtOrDefault(2) ?? parts[0],
            parts.ElementAtOrDefault(3) ?? parts.ElementAtOrDefault(1) ?? parts[0],
        ];
        return [all[order[0]], all[order[1]], all[order[2]], all[order[3]]];
    }

    /// <summary>"1" means: take a share of the room, whatever is inside.</summary>
    private static string[] Flex(string[] parts) =>
        parts switch
        {
            ["none"] => ["0", "0", "auto"],
            [var grow] => [grow, "1", "0"],
            [var grow, var shrink] => [grow, shrink, "0"],
            _ => parts,
        };

    /// <summary>
    /// For lengths the order of the cases matters: "none" has to be caught before Length, which
    /// does not know it. One number for a pair counts for both, while one for two lengths leaves
    /// the second at 0; values after the second are ignored. "none" for a picture, shadow or
    /// transition gives the default value, whose Thing is null.
    /// </summary>
    private static StyleValue Value(StyleProperty property, string text) =>
        property.Form switch
        {
            Form.Number => Number(text),
            Form.Length when text == "none" => Documents.Length.Auto,
            Form.Length => Length(text),
            Form.Degrees => Number(text.EndsWith("deg") ? text[..^3] : text),
            Form.Colour => ReadColour(text),
            Form.Choice => Choice(property, text),
            Form.Pair => Parts(text) switch
            {
                [] => default,
                [var both] => new Vector2(Number(both)),
                [var x, var y, ..] => new Vector2(Number(x), Number(y)),
            },
            Form.Lengths => Parts(text) switch
            {
                [] => default((Length, Length)),
                [var x] => (Length(x), 0),
                [var x, var y, ..] => (Length(x), Length(y)),
            },
            Form.Picture => text == "none" ? default : new StyleValue(Picture(text)),
            Form.Shadow => text == "none" ? default : new StyleValue(Shadow(text)),
            Form.Transition => text == "none" ? default : new StyleValue(Transitions(text)),
            _ => throw new FormatException($"{property.Name} cannot be read"),
        };

    private static string[] Parts(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// The invariant culture keeps the point as the decimal sign, so "0.5" reads the same on every
    /// machine.
    /// </summary>
    private static float Number(string text) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number)
            ? number
            : throw new FormatException($"\"{text}\" is no number");

    /// <summary>
    /// Reads "auto", "50%" as 50 percent, and "20px" the same as plain "20". Inside this class the
    /// simple name Length means this method, which is why the type's members are reached through
    /// Documents.Length.
    /// </summary>
    public static Length Length(string text)
    {
        if (text == "auto")
            return Documents.Length.Auto;
        if (text.EndsWith('%'))
            return Documents.Length.Percent(Number(text[..^1]));
        return Number(text.EndsWith("px") ? text[..^2] : text);
    }

    private static Colour ReadColour(string text) =>
        text switch
        {
            "transparent" => Colour.Clear,
            "white" => Colour.White,
            "black" => Colour.Black,
            _ => text.StartsWith('#') && Colour.TryParse(text, out var colour)
                ? colour
                : throw new FormatException($"\"{text}\" is no colour, write #rrggbb or #rrggbbaa"),
        };

    /// <summary>
    /// Gives the position of the word among the enum's names. Enum.GetNames sorts by value, so the
    /// position equals the enum's value only while its members count up from 0 without gaps or
    /// doubles.
    /// </summary>
    private static StyleValue Choice(StyleProperty property, string text)
    {
        // The flex words of the web mean the same here with and without "flex-".
        var word = text is "flex-start" or "flex-end" ? text[5..] : text;
        var names = Enum.GetNames(property.Choices!).Select(Words.Dashed).ToList();
        // A name also matches when written without its dashes, so "nowrap" would find a choice
        // "no-wrap".
        var found = names.FindIndex(name => name == word || name.Replace("-", "") == word);
        return found >= 0
            ? found
            : throw new FormatException(
                $"\"{text}\" is no {property.Name}{Spelling.Hint(text, names)} ({string.Join(", ", names)})"
            );
    }

    private static object Picture(string text)
    {
        if (Inside(text, "url") is { } name)
        {
            return BuiltIn.Load<Texture>(name.Trim('"', '\''))
                ?? throw new FormatException($"there is no picture {name}");
        }

        // A different function gives null, which fails the pattern just like a wrong number of
        // arguments, so both end in the error below.
        if (
            Inside(text, "linear-gradient")?.Split(',', StringSplitOptions.TrimEntries) is [var angle, var from, var to]
        )
        {
            return new Gradient(Number(angle.Replace("deg", "")), ReadColour(from), ReadColour(to));
        }

        throw new FormatException($"\"{text}\" is neither url(\"name\") nor linear-gradient(180deg, #from, #to)");
    }

    /// <summary>
    /// Gives the text between the brackets, or null if the text is not a call of this function:
    /// url("a") gives "a" with its quotes. Both checks together ensure that the range can't run
    /// backwards.
    /// </summary>
    private static string? Inside(string text, string function) =>
        text.StartsWith(function + "(") && text.EndsWith(')') ? text[(function.Length + 1)..^1] : null;

    private static Shadow Shadow(string text) =>
        Parts(text) is [var x, var y, var blur, var colour]
            ? new(Length(x).Value, Length(y).Value, Length(blur).Value, ReadColour(colour))
            : throw new FormatException($"\"{text}\" is no shadow, write 0 4px 12px #00000040");

    /// <summary>
    /// Reads entries divided by commas, each in the fixed order property, duration, curve, delay.
    /// "opacity 200ms ease-out 50ms, all 1s" gives opacity 0.2 seconds after a delay of 0.05, and
    /// everything else 1 second with easeInOutSine. The curve can't be skipped: "50ms" in third
    /// place is read as a curve and refused.
    /// </summary>
    private static Transitions Transitions(string text)
    {
        var all = new Transitions();
        foreach (var part in text.Split(',', StringSplitOptions.TrimEntries))
        {
            var words = Parts(part);
            if (words.Length < 2)
                throw new FormatException($"\"{part}\" is no transition, write scale 200ms ease-out");
            var keys = TransitionKeys(words[0]);
            all.Add(
                keys,
                new(
                    Seconds(words[1]),
                    words.Length > 2 ? Ease(words[2]) : EaseType.easeInOutSine,
                    words.Length > 3 ? Seconds(words[3]) : 0
                )
            );
        }
        return all;
    }

    /// <summary>The properties that a word of a transition names; null for all of them.</summary>
    private static IEnumerable<StyleKey>? TransitionKeys(string word)
    {
        // Transitions uses the timing given with null for keys without one of their own, so "all"
        // may stand before or after the others.
        if (word == "all")
            return null;
        if (Groups.TryGetValue(word, out var group))
            return group;
        if (Properties.TryGetValue(word, out var property))
            return [property.Key];
        throw new FormatException($"there is no property \"{word}\"{Spelling.Hint(word, Properties.Keys)}");
    }

    private static float Seconds(string text)
    {
        // This test has to come first, because "200ms" also ends in s. A bare number is refused,
        // even 0.
        if (text.EndsWith("ms"))
            return Number(text[..^2]) / 1000;
        if (text.EndsWith('s'))
            return Number(text[..^1]);
        throw new FormatException($"\"{text}\" is no time, write 200ms");
    }

    /// <summary>The four easing keywords of CSS, and all our own curves: "ease-out-back".</summary>
    private static EaseType Ease(string text) =>
        text switch
        {
            "ease" or "ease-in-out" => EaseType.easeInOutSine,
            "ease-in" => EaseType.easeInQuad,
            "ease-out" => EaseType.easeOutCubic,
            _ => Enum.TryParse<EaseType>(text.Replace("-", ""), ignoreCase: true, out var ease)
                ? ease
                : throw new FormatException(
                    $"there is no curve \"{text}\"{Spelling.Hint(text, Enum.GetNames<EaseType>().Select(Words.Dashed))}"
                ),
        };
}
