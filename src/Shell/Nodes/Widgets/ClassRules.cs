namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Style classes that come and go with the data, as widgets write them: <c>locked: !open; full: count >= max</c>.</summary>
public sealed class ClassRules : IShared, IFromText<ClassRules>
{
    public List<(string Class, Condition When)> Rules { get; } = [];

    public static ClassRules FromText(string text)
    {
        var rules = new ClassRules();
        foreach (var rule in text.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            if (rule.Split(':', 2, StringSplitOptions.TrimEntries) is not [var name, var condition])
                throw new FormatException($"\"{rule}\" is no rule: write class: condition");
            // A widget leaves the condition of a parameter empty that was not given.
            if (condition != "")
                rules.Rules.Add((name, Condition.FromText(condition)));
        }
        return rules;
    }
}
