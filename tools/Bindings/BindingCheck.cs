namespace Hexmarch.Bindings;

using System.Reflection;
using System.Text.RegularExpressions;
using Hexmarch.Engine;
using Kiv;

/// <summary>Finds the keys in a template that no page declares, and the texts that no language has.</summary>
public sealed partial class BindingCheck(DeclaredKeys declared, ICollection<string> texts)
{
    public List<TemplateException> FindErrors(string file) => FindErrors(file, Resources.Load<TextAsset>(file)!.Text);

    public List<TemplateException> FindErrors(string file, string text)
    {
        try
        {
            return
            [
                .. Templates
                    .ReadComponents(file, text)
                    .SelectMany(written =>
                        ErrorsOf(written.Component)
                            .Distinct()
                            .Select(error => new TemplateException(file, written.Line, error))
                    ),
            ];
        }
        catch (TemplateException unreadable)
        {
            return [unreadable];
        }
    }

    private IEnumerable<string> ErrorsOf(Component component)
    {
        if (component is not NodeHelper node)
            yield break;
        if (node.eventKey != "" && !declared.EventKeys.Contains(node.eventKey))
            yield return Unknown("no page declares the event key", node.eventKey, declared.EventKeys);
        if (node.childRefreshKey != "" && !declared.RefreshKeys.Contains(node.childRefreshKey))
            yield return Unknown("no page declares the refresh key", node.childRefreshKey, declared.RefreshKeys);

        // A number is the id of an attribute or of a row.
        foreach (var name in KeysOf(node).SelectMany(key => key.Names))
        {
            if (!declared.DataNames.Contains(name) && !name.All(char.IsAsciiDigit))
                yield return Unknown("no page declares the data key", name, declared.DataNames);
        }
        foreach (var text in TextsOf(node))
        {
            if (Placeholder().Replace(text, "").Any(char.IsLetter) && !texts.Contains(text))
                yield return Unknown("content/texts has no text", text, texts);
        }
    }

    private static string Unknown(string what, string word, IEnumerable<string> known) =>
        $"{what} \"{word}\"{Spelling.Hint(word, known)}";

    private static IEnumerable<SelectKey> KeysOf(NodeHelper node) =>
        node.GetType()
            .GetFields(BindingFlags.Instance | BindingFlags.Public)
            .SelectMany(field =>
                field.GetValue(node) switch
                {
                    SelectKey key => [key],
                    List<SelectKey> keys => keys,
                    Condition condition => condition.Keys,
                    ClassRules classes => classes.Rules.SelectMany(rule => rule.When.Keys),
                    _ => [],
                }
            );

    private static List<string> TextsOf(NodeHelper node) =>
        node switch
        {
            TextHelper text => [text.localText, text.format, text.placeholder],
            ValuesHelper values => [values.format],
            TooltipHelper tooltip => [tooltip.text],
            InputHelper input => [input.placeholder],
            DropdownHelper dropdown => dropdown.options,
            TipsItemHelp tip => [tip.localTitle, tip.localDesc],
            Game.Scripts.Helper.GuideHint hint => [hint.text],
            _ => [],
        };

    [GeneratedRegex(@"\{\d[^{}]*\}")]
    private static partial Regex Placeholder();
}
