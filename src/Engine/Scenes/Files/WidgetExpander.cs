namespace Hexmarch.Engine;

using System.Xml.Linq;

/// <summary>
/// Replaces the widgets of a template, the elements with a small first letter, by the objects and components that they
/// stand for. All of these keep the line of the widget, for messages. How widgets are written: <c>docs/widgets.md</c>.
/// </summary>
internal sealed class WidgetExpander(string file) : MarkupReader(file)
{
    private const int MostLevels = 100;

    private Dictionary<string, XElement>? _widgets;
    private int _uses;

    public static bool IsWidget(XElement element) => char.IsLower(element.Name.LocalName[0]);

    public XElement Expand(string text) => Expand(Parse(text), level: 0);

    private XElement Expand(XElement element, int level)
    {
        if (IsWidget(element))
            element = ExpandWidget(element, level);
        if (element.Name.LocalName is not ("Scene" or "Object" or "Include"))
            return element;
        foreach (var inner in element.Elements().ToList())
        {
            var expanded = Expand(inner, level + 1);
            if (expanded != inner)
                inner.ReplaceWith(expanded);
        }
        return element;
    }

    /// <summary>A widget may be another widget with more to it; each takes its own parameters and leaves the rest.</summary>
    private XElement ExpandWidget(XElement written, int level)
    {
        _widgets ??= WidgetFile.LoadAll();
        var parameters = new HashSet<string>();
        var element = written;
        while (IsWidget(element))
        {
            var name = element.Name.LocalName;
            if (!_widgets.TryGetValue(name, out var definition))
                throw Error(written, $"there is no widget \"{name}\"{Spelling.Hint(name, _widgets.Keys)}");
            if (level++ > MostLevels)
                throw Error(written, $"the widget \"{name}\" contains itself");
            parameters.UnionWith(definition.Attributes().Select(parameter => parameter.Name.LocalName));
            var use = new WidgetUse(definition, element, new(LineOf(written)), ++_uses);
            element = At(written, use.Build);
        }
        foreach (var attribute in element.Attributes())
        {
            var name = attribute.Name.LocalName;
            if (char.IsLower(name[0]))
                throw Error(written, $"<{written.Name}> has no \"{name}\"{Spelling.Hint(name, parameters)}");
        }
        return element;
    }
}
