/*
 * Walks once through the text of a sheet and fills the StyleSheet it was given. Until cuts off the
 * next piece and moves _at past it; Read takes each piece as an import or the head of a rule, and
 * ReadRule takes the lines up to the closing bracket. Imports, declarations and selectors are read
 * inside Try, so a mistake in one is logged and reading goes on behind it. Variables go into the
 * sheet as they are read, so they must be set before they are used.
 */
namespace Hexmarch.Engine.Documents;

using System.Text.RegularExpressions;

/// <summary>Reads the text of a style sheet into its rules.</summary>
internal sealed partial class StyleSheetReader(StyleSheet sheet, string text)
{
    private int _at;

    [GeneratedRegex(@"/\*.*?\*/", RegexOptions.Singleline)]
    private static partial Regex Comment();

    [GeneratedRegex(@"var\(\s*(--[\w-]+)\s*\)")]
    private static partial Regex Word();

    [GeneratedRegex(@"\s+")]
    private static partial Regex Space();

    /// <summary>
    /// One part of a selector: an optional type, then names, classes and states in any order.
    /// "Button.big:hover" gives type Button, class big and state hover; repeated classes and states
    /// are all kept in Captures.
    /// </summary>
    [GeneratedRegex(
        @"^(?<type>\w+|\*)?(?:#(?<name>[\w-]+)|\.(?<class>[\w-]+)|:(?<state>\w+))*$",
        RegexOptions.ExplicitCapture
    )]
    private static partial Regex Part();

    public void Read()
    {
        // Comments become as many line ends as they had, so that lines keep their numbers.
        text = Comment().Replace(text, comment => new string('\n', comment.Value.Count(letter => letter == '\n')));
        while (Until("{;") is { } head)
        {
            if (head.Text == "")
                continue;
            if (head.Text.StartsWith('@'))
                Try(head.At, () => Import(head.Text));
            else if (head.End != '{')
                ReportError(head.At, $"\"{head.Text}\" has no {{ behind it");
            else
                ReadRule(head.Text, head.At);
        }
    }

    private void ReadRule(string selectors, int selectorsAt)
    {
        var values = new List<(StyleKey, StyleValue)>();
        // The last declaration may end at the bracket without a semicolon. A bad one is reported
        // and the others still count.
        while (Until(";}") is { } line)
        {
            if (line.Text != "")
                Try(line.At, () => Declare(line.Text, values));
            if (line.End == '}')
                break;
        }
        // Its variables are already in the sheet; other declarations in it are dropped.
        if (selectors == ":root")
            return;
        foreach (var selector in selectors.Split(',', StringSplitOptions.TrimEntries))
            Try(selectorsAt, () => sheet.Add(ReadSelector(selector), [.. values]));
    }

    private void Declare(string line, List<(StyleKey, StyleValue)> values)
    {
        if (line.Split(':', 2, StringSplitOptions.TrimEntries) is not [var name, var value] || value == "")
            throw new FormatException($"\"{line}\" is no declaration, write name: value;");
        // Replaced at once, also in the value of a variable: after "--a: 4px", "--b: var(--a) 8px"
        // is stored as "4px 8px". A later change of --a does not reach it.
        value = ReplaceWords(value, sheet);
        if (name.StartsWith("--"))
            sheet.Words[name] = value;
        else
            StyleReader.Read(name, value, values);
    }

    /// <summary>Substitutes the variables in a value.</summary>
    public static string ReplaceWords(string value, StyleSheet sheet) =>
        Word()
            .Replace(
                value,
                word =>
                    sheet.Words.TryGetValue(word.Groups[1].Value, out var meant)
                        ? meant
                        : throw new FormatException(
                            $"\"{word.Groups[1].Value}\" is not set{Spelling.Hint(word.Groups[1].Value, sheet.Words.Keys)}"
                        )
            );

    private void Import(string line)
    {
        if (line.Split('"') is not ["@import ", var name, ""])
            throw new FormatException($"\"{line}\" is unknown, write @import \"name\";");
        // Include adds the rules here and now, so rules after the import win over them at equal
        // weight.
        sheet.Include(
            BuiltIn.Load<StyleSheet>(name) ?? throw new FormatException($"there is no style sheet \"{name}\"")
        );
    }

    /// <summary>
    /// Until has turned all white space into single blanks, so splitting at one is enough.
    /// </summary>
    private static Selector ReadSelector(string selector) => new([.. selector.Split(' ').Select(ReadPart)]);

    private static SelectorPart ReadPart(string part)
    {
        var match = Part().Match(part);
        // The pattern also matches empty text, so that is refused separately.
        if (part == "" || !match.Success)
            throw new FormatException($"\"{part}\" is no selector, write Type, .class, #name or :hover");
        var states = ElementState.None;
        foreach (Capture state in match.Groups["state"].Captures)
        {
            states |= Enum.TryParse<ElementState>(state.Value, ignoreCase: true, out var known)
                ? known
                : throw new FormatException(
                    $"there is no state \":{state.Value}\"{Spelling.Hint(state.Value, Enum.GetNames<ElementState>())}"
                );
        }

        var type = match.Groups["type"].Value;
        return new(
            type is "" or "*" ? null : type,
            match.Groups["name"].Success ? match.Groups["name"].Value : null,
            [.. match.Groups["class"].Captures.Select(capture => capture.Value)],
            states
        );
    }

    /// <summary>The trimmed text up to one of these signs, none at the end of the sheet.</summary>
    private (string Text, int At, char End)? Until(string ends)
    {
        while (_at < text.Length && char.IsWhiteSpace(text[_at]))
            _at++;
        if (_at >= text.Length)
            return null;
        var start = _at;
        var end = text.AsSpan(start).IndexOfAny(ends);
        // Steps over the sign as well. In "Button { width: 4px }" the signs "{;" give "Button"
        // with End '{', and _at becomes 8, just behind the bracket. Without a sign the rest is
        // taken and End is '\0'.
        _at = end < 0 ? text.Length : start + end + 1;
        var found = text[start..(end < 0 ? text.Length : start + end)];
        return (Space().Replace(found.Trim(), " "), start, end < 0 ? '\0' : text[start + end]);
    }

    private void Try(int at, Action read)
    {
        // Only a FormatException counts as a mistake in the sheet; other exceptions go on to the
        // caller.
        try
        {
            read();
        }
        catch (FormatException error)
        {
            ReportError(at, error.Message);
        }
    }

    private void ReportError(int at, string error) =>
        PlatformLog.Error($"{sheet.Name}:{text.AsSpan(0, at).Count('\n') + 1}: {error}");
}
