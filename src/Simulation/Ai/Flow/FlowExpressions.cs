/*
 * Compiles the text of values and conditions into sources and delegates that fetch current data
 * each time they are evaluated. Condition splits its text into tests, a test compiles its operands
 * through Value, and Value looks up a name through Nearest before it follows the dotted
 * properties. Names and operators are therefore checked once, at compile time, and a failure there
 * is a FlowException.
 */
namespace Hexmarch.Flow;

using System.Globalization;

/// <summary>The steps whose outputs are visible from a line, nearest first.</summary>
internal sealed record FlowScope(FlowNode Step, FlowScope? Above);

/// <summary>An error in a line of a graph.</summary>
internal sealed class FlowException(string text) : Exception(text);

/// <summary>Compiles the values and conditions in the lines of a graph.</summary>
internal sealed class FlowExpressions(FlowVocabulary vocabulary, FlowGraph graph)
{
    private const string NoneWord = "none";

    /// <summary>The nearest output of this name above, or else the variable.</summary>
    public FlowValue? Nearest(string name, FlowScope? scope)
    {
        // An inner step hides an outer one: in two nested loops, Index is that of the inner loop.
        for (var at = scope; at is not null; at = at.Above)
        {
            foreach (var (known, value) in at.Step.Values)
            {
                if (known.Equals(name, StringComparison.OrdinalIgnoreCase))
                    return value;
            }
        }

        // The replacement name is searched from the same scope again, so a step output called
        // myCore would win over the variable myCore. Entries must not lead back to themselves, or
        // the recursion has no end.
        if (vocabulary.Defaults.TryGetValue(name, out var usual))
            return Nearest(usual, scope);
        return vocabulary.Variables.TryGetValue(name, out var type)
            ? new DynamicFlowValue(type, () => graph[name])
            : null;
    }

    /// <summary>Parses a number, a quoted text, none, or a name with dotted properties.</summary>
    public FlowValue Value(string text, FlowScope? scope)
    {
        if (text == NoneWord)
            return new FlowValue<object>(() => null);
        if (text.StartsWith('"'))
            return new FlowValue<string>(() => text[1..^1]);
        // Whole numbers are tried first because an int source also fits a float input, but a float
        // source does not fit an int input. Both come before the split below, which would cut 0.5
        // in two.
        if (int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var integer))
            return new FlowValue<int>(() => integer);
        if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
            return new FlowValue<float>(() => number);

        var path = text.Split('.');
        var value =
            Nearest(path[0], scope)
            ?? throw new FlowException($"unknown name \"{path[0]}\"{Spelling.Hint(path[0], Visible(scope))}");
        // Each property wraps the source before it, so a null owner along the path is only met at
        // evaluation.
        foreach (var property in path[1..])
        {
            value =
                vocabulary.Property(value, property)
                ?? throw new FlowException(
                    $"{path[0]} has no \"{property}\"{Spelling.Hint(property, vocabulary.PropertiesOf(value))}"
                );
        }

        return value;
    }

    private IEnumerable<string> Visible(FlowScope? scope)
    {
        for (var at = scope; at is not null; at = at.Above)
        {
            foreach (var name in at.Step.Values.Keys)
                yield return name;
        }

        foreach (var name in vocabulary.Variables.Keys)
            yield return name;
    }

    /// <summary>Tests joined by "and".</summary>
    public Func<bool> Condition(string text, FlowScope? scope)
    {
        Func<bool>[] all = [.. text.Split(" and ").Select(part => Test(part.Trim(), scope))];
        // Stops at the first test that fails, so later ones are not evaluated.
        return () => Array.TrueForAll(all, test => test());
    }

    private Func<bool> Test(string text, FlowScope? scope)
    {
        // Words are separated by spaces only: "troops>=40" is one word and would be looked up as a
        // name.
        switch (text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            case [var flag] when Value(flag, scope) is FlowValue<bool> value:
                return value.Get;
            case ["not", var flag] when Value(flag, scope) is FlowValue<bool> value:
                return () => !value.Get();
            case [var left, var sign, var right]:
                return Compare(Value(left, scope), sign, Value(right, scope));
            default:
                throw new FlowException($"\"{text}\" is not a condition: write VALUE >= VALUE, FLAG or not FLAG");
        }
    }

    private static Func<bool> Compare(FlowValue left, string sign, FlowValue right)
    {
        var a = new ValueInput<float>("");
        var b = new ValueInput<float>("");
        // Connecting to float inputs shows whether both sides are numbers, and widens ints to
        // float. If either side does not fit, as in "Build = none", only equality of the boxed
        // values is left.
        if (!a.Connect(left) || !b.Connect(right))
        {
            return sign switch
            {
                "=" => () => Equals(left.Any, right.Any),
                "!=" => () => !Equals(left.Any, right.Any),
                _ => throw new FlowException($"only numbers can be compared by \"{sign}\""),
            };
        }

        return sign switch
        {
            "=" => () => a.Value == b.Value,
            "!=" => () => a.Value != b.Value,
            "<" => () => a.Value < b.Value,
            "<=" => () => a.Value <= b.Value,
            ">" => () => a.Value > b.Value,
            ">=" => () => a.Value >= b.Value,
            _ => throw new FlowException($"\"{sign}\" is not a comparison: use = != < <= > >="),
        };
    }
}
