namespace Kiv;

using System.Globalization;
using System.Text.RegularExpressions;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A question about a node's data, as widgets write it: <c>isOpen</c>, <c>!isOpen</c>, <c>type == 'hero'</c>,
/// <c>gold >= price and !owned</c>, <c>/selectIndex == #index</c>. "and" binds tighter than "or".
/// </summary>
public sealed partial class Condition : IShared, IFromText<Condition>
{
    private const string IndexWord = "#index";

    private static readonly Dictionary<string, JudgeAction> Relations = new()
    {
        ["=="] = JudgeAction.Equal,
        ["!="] = JudgeAction.UnEqual,
        [">="] = JudgeAction.GreaterOrEqual,
        ["<="] = JudgeAction.LessOrEqual,
        [">"] = JudgeAction.Greater,
        ["<"] = JudgeAction.Less,
    };

    /// <summary>It holds when all tests of one alternative hold.</summary>
    private readonly List<List<Test>> _alternatives =
    [
        [],
    ];

    /// <summary>The keys that it reads.</summary>
    public IEnumerable<SelectKey> Keys =>
        _alternatives
            .SelectMany(tests => tests)
            .SelectMany(test => new[] { test.Left.Key, test.Right?.Key })
            .OfType<SelectKey>();

    public static Condition FromText(string text)
    {
        var condition = new Condition();
        var words = new List<string>();
        foreach (Match match in Word().Matches(text))
        {
            if (match.Value is not ("and" or "or"))
            {
                words.Add(match.Value);
                continue;
            }
            condition._alternatives[^1].Add(ReadTest(words, text));
            words.Clear();
            if (match.Value == "or")
                condition._alternatives.Add([]);
        }
        condition._alternatives[^1].Add(ReadTest(words, text));
        return condition;
    }

    public bool Holds(NodeHelper node, Json data)
    {
        foreach (var tests in _alternatives)
        {
            var holds = true;
            for (var i = 0; i < tests.Count && holds; i++)
                holds = tests[i].Holds(node, data);
            if (holds)
                return true;
        }
        return false;
    }

    /// <summary>Zero, an empty text, an empty array and an empty object are false.</summary>
    public static bool IsTrue(Json value) => value.IsFlag || value.IsText ? value.Flag : NumberOf(value) != 0;

    /// <summary>An array counts as its length.</summary>
    private static double NumberOf(Json value) => value.IsList || value.IsObject ? value.Count : value.Number;

    private static Test ReadTest(List<string> words, string text) =>
        words switch
        {
            [var value] => new(Operand.Read(value), JudgeAction.Equal),
            ["!", var value] => new(Operand.Read(value), JudgeAction.UnEqual),
            [var left, var sign, var right] when Relations.TryGetValue(sign, out var judge) => new(
                Operand.Read(left),
                judge,
                Operand.Read(right)
            ),
            _ => throw new FormatException(
                $"\"{text}\" is no condition: write key, !key or key == 'text', joined by \"and\" and \"or\""
            ),
        };

    [GeneratedRegex(@"'[^']*'|[=!<>]=|[!<>=]|[^\s!<>=']+|'")]
    private static partial Regex Word();

    /// <summary>A fixed value, a key of the data, or with neither the node's index.</summary>
    private sealed record Operand(Json? Value, SelectKey? Key)
    {
        public static Operand Read(string word)
        {
            if (word == IndexWord)
                return new(null, null);
            if (word is ['\'', .. var text, '\''])
                return new(text, null);
            if (word is "true" or "false")
                return new(word == "true", null);
            if (double.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
                return new(number, null);
            return new(null, SelectKey.FromText(word));
        }

        public Json? In(NodeHelper node, Json data) => Key is null ? Value : node.Pick(Key, data);
    }

    private sealed record Test(Operand Left, JudgeAction Judge, Operand? Right = null)
    {
        public bool Holds(NodeHelper node, Json data)
        {
            var left = Left.In(node, data);
            if (Right is null)
                return Judge.Holds(left is null ? node.index != 0 : IsTrue(left));
            var right = Right.In(node, data);
            if (left is not null && right is not null && Judge is JudgeAction.Equal or JudgeAction.UnEqual)
            {
                if (left.IsText || right.IsText)
                {
                    return Judge.Holds(
                        string.Equals(
                            left.Text,
                            right.Text,
                            left.IsFlag || right.IsFlag ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal
                        )
                    );
                }

                if (left.IsFlag || right.IsFlag)
                    return Judge.Holds(IsTrue(left) == IsTrue(right));
            }
            return Judge.Holds(
                left is null ? node.index : NumberOf(left),
                right is null ? node.index : NumberOf(right)
            );
        }
    }
}
