namespace Hexmarch.Engine.Documents;

/// <summary>A selector with what it declares.</summary>
internal sealed record StyleRule(Selector Selector, (StyleKey Key, StyleValue Value)[] Values, int Order);

/// <summary>
/// A style sheet of <c>content/styles</c>: the part of CSS that interfaces need. It is read by a small parser of our
/// own: shorter than turning a general library's tree into our values, and every error names its line and the nearest
/// word.
/// </summary>
public sealed class StyleSheet : IShared
{
    /// <summary>Rules by the name, class or type of their last selector part; the prefix tells which.</summary>
    private readonly Dictionary<(char, string), List<StyleRule>> _rules = [];

    /// <summary>
    /// The ancestor parts of selectors: a change of an element that matches one restyles its descendants.
    /// </summary>
    private readonly List<SelectorPart> _above = [];
    private int _count;

    /// <summary>Variables, set with <c>--name: value;</c> and used as <c>var(--name)</c>.</summary>
    internal Dictionary<string, string> Words { get; } = [];
    public string Name { get; }

    internal StyleSheet(string name) => Name = name;

    /// <summary>Reads a sheet. Errors are logged with file and line; the rest of the sheet holds.</summary>
    public static StyleSheet Read(string name, string text)
    {
        var sheet = new StyleSheet(name);
        new StyleSheetReader(sheet, text).Read();
        return sheet;
    }

    internal void Add(Selector selector, (StyleKey, StyleValue)[] values)
    {
        var last = selector.Last;
        var word = last switch
        {
            { Name: { } name } => ('#', name),
            { Classes: [var first, ..] } => ('.', first),
            _ => (' ', last.Type ?? "*"),
        };
        if (!_rules.TryGetValue(word, out var rules))
            _rules[word] = rules = [];
        rules.Add(new(selector, values, _count++));
        _above.AddRange(selector.Parts[..^1]);
    }

    /// <summary>Imports the rules and variables of another sheet.</summary>
    internal void Include(StyleSheet other)
    {
        foreach (var (word, value) in other.Words)
            Words[word] = value;
        foreach (var rule in other._rules.Values.SelectMany(rules => rules).OrderBy(rule => rule.Order))
            Add(rule.Selector, rule.Values);
    }

    internal void Match(Element element, int sheet, List<(StyleRule Rule, int Sheet)> found)
    {
        Look(' ', "*");
        for (var type = element.GetType(); type != typeof(object); type = type!.BaseType)
            Look(' ', type!.Name);
        foreach (var name in element.Classes)
            Look('.', name);
        if (element.Name != "")
            Look('#', element.Name);

        void Look(char kind, string word)
        {
            if (!_rules.TryGetValue((kind, word), out var rules))
                return;
            foreach (var rule in rules)
            {
                if (rule.Selector.Matches(element))
                    found.Add((rule, sheet));
            }
        }
    }

    /// <summary>Whether what is inside this element may look different when its class or state changes.</summary>
    internal bool ReachesInside(Element element, string? changedClass, ElementState changedState)
    {
        foreach (var part in _above)
        {
            if (
                (changedClass is not null ? part.Classes.Contains(changedClass) : (part.States & changedState) != 0)
                && (changedClass is not null || part.MatchesAtRest(element))
            )
            {
                return true;
            }
        }

        return false;
    }
}
