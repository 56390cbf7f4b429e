namespace Hexmarch.Content;

using global::Core.Defines;

/// <summary>
/// The small programs that skills and buffs run, one line a step: "when" tests, "do" calculates with named numbers,
/// "result" changes one of the two sides. "first" is who acts, "second" who is hit; "given 0" is the first number that
/// the skill hands in.
/// <code>when: second.health > 0    do: hurt = given 0; hurt +% first.attack    result: second loses hurt</code>
/// </summary>
public sealed class RuleText(ContentTables tables)
{
    /// <summary>Makes a result of the numbers, see the processors of the attribute module.</summary>
    private const int Change = 2;

    /// <summary>Results that name a buff take it from the first two numbers.</summary>
    private const string Amount = "amount",
        Buff = "buff id";

    private static readonly string[] Actions = ["+", "-", "*", "/", "+%", "-%", "%", "min", "max", "="];
    private static readonly string[] Compares = ["=", ">", "<", ">=", "<="];
    private readonly List<string> _variables = [Amount, Buff];

    /// <summary>The step that tells the present line's result its buff.</summary>
    private object?[]? _buffStep;

    /// <summary>[id, processor, number of variables, steps]</summary>
    public static object?[] Write(TextRow row, ContentTables tables)
    {
        var rule = new RuleText(tables);
        var steps = row
            .WithParts.Select(part =>
                new object?[]
                {
                    tables.Errors.Catch(part.Place, "result: ", () => rule.Result(part["result"])),
                    tables.Errors.Catch(part.Place, "when: ", () => rule.Conditions(part["when"])),
                    tables.Errors.Catch(part.Place, "do: ", () => rule.Computes(part["do"])),
                }
            )
            .ToArray();
        return [Cell.Number(row["id"]), Change, rule._variables.Count, steps];
    }

    private object?[]? Conditions(string text) =>
        text.Length == 0
            ? null
            :
            [
                .. Cell.List(text, ';')
                    .Select(test =>
                    {
                        if (Cell.Words(test) is not [var left, var compare, var right])
                            throw new ContentException($"\"{test}\" is no test: write \"second.health > 0\"");
                        var (target, index) = Side(left) is { } side ? side : (AttrConditionTarget.Var, Variable(left));
                        var number = int.TryParse(right, out var constant);
                        // Comparisons with a variable stand behind those with a number, in the same order.
                        var variableOffset = number ? 0 : (int)AttrConditionCompute.EQUAL_VAR;
                        var code = (compare, number) switch
                        {
                            ("!=", true) => AttrConditionCompute.NO_EQUAL,
                            ("!=", false) => AttrConditionCompute.NO_EQUAL_VAR,
                            _ => (AttrConditionCompute)(Cell.Choice(compare, Compares) + variableOffset),
                        };
                        return new object?[] { (int)target, index, (int)code, number ? constant : Variable(right) };

                        (AttrConditionTarget, int)? Side(string word) =>
                            word.Split('.') switch
                            {
                                ["first", var attribute] => (AttrConditionTarget.First, tables.Id("attr", attribute)),
                                ["second", var attribute] => (AttrConditionTarget.Second, tables.Id("attr", attribute)),
                                _ => null,
                            };
                    }),
            ];

    private object?[]? Computes(string text)
    {
        var steps = Cell.List(text, ';').Select(Compute).ToList();
        if (_buffStep is not null)
            steps.Add(_buffStep);
        return steps.Count == 0 ? null : [.. steps];
    }

    private object?[] Compute(string step)
    {
        if (Cell.Words(step) is not [var variable, var action, .. var operand])
            throw new ContentException($"\"{step}\" is no step: write \"hurt = given 0\"");
        var code = (AttrComputeAction)Cell.Choice(action, Actions);
        var (target, value) = operand switch
        {
            ["given", var place] => (AttrComputeTarget.Runtime, Cell.Number(place)),
            [var word] when int.TryParse(word, out var constant) => (AttrComputeTarget.Value, constant),
            [var word] when word.StartsWith("first.") => (
                AttrComputeTarget.First,
                tables.Id("attr", word["first.".Length..])
            ),
            [var word] when word.StartsWith("second.") => (
                AttrComputeTarget.Second,
                tables.Id("attr", word["second.".Length..])
            ),
            [var word] when _variables.Contains(word) => (AttrComputeTarget.Var, Variable(word)),
            _ => throw new ContentException(
                $"\"{string.Join(' ', operand)}\" is neither a number nor known before this step"
            ),
        };
        if (!_variables.Contains(variable))
            _variables.Add(variable);
        return [Variable(variable), (int)code, (int)target, value];
    }

    /// <summary>"second loses hurt", "first gains help", "second gets burning", "second is free of burning".</summary>
    private int[] Result(string text)
    {
        _buffStep = null;
        if (text.Length == 0)
            return [];
        var words = Cell.Words(text);
        var side = 1 + Cell.Choice(words[0], ["first", "second"]);
        switch (words[1..])
        {
            case ["loses", var amount]:
                return [side, (int)ChangeType.SubHealth, Later(amount), 0];
            case ["gains", var amount]:
                return [side, (int)ChangeType.AddHealth, Later(amount), 0];
            case ["gets", var buff]:
                return BuffChange(ChangeType.AddBuff, buff);
            case ["is", "free", "of", var buff]:
                return BuffChange(ChangeType.ClearBuff, buff);
            default:
                throw new ContentException($"\"{text}\" is no result: write \"second loses hurt\"");
        }

        int[] BuffChange(ChangeType type, string buff)
        {
            _buffStep = [1, (int)AttrComputeAction.Equal, (int)AttrComputeTarget.Value, tables.Id("buff", buff)];
            return [side, (int)type, 0];
        }
    }

    /// <summary>A result names its number before the step that calculates it has been read.</summary>
    private int Later(string variable)
    {
        if (!_variables.Contains(variable))
            _variables.Add(variable);
        return Variable(variable);
    }

    private int Variable(string name) =>
        _variables.IndexOf(name) is >= 0 and var at
            ? at
            : throw new ContentException(
                $"nothing is known of \"{name}\" yet{Spelling.Hint(name, _variables.Skip(2))}"
            );
}
