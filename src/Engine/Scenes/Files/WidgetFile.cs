/*
 * Gathers widget definitions in two stages: the constructor checks the elements of one file and
 * lists them in file order, and LoadAll merges these lists into one dictionary, where a name may
 * occur once.
 */
namespace Hexmarch.Engine;

using System.Xml.Linq;

/// <summary>A file of <c>content/widgets</c>: templates with parameters, which other templates use as elements.</summary>
internal sealed class WidgetFile : MarkupReader
{
    public WidgetFile(string file, string text)
        : base(file)
    {
        foreach (var widget in Parse(text).Elements())
        {
            var name = widget.Attribute("Name")?.Value;
            // The pattern also fails on a missing or empty name, so "Card" is refused just as a
            // Widget without a Name is.
            if (widget.Name != "Widget" || name is not [>= 'a' and <= 'z', ..])
                throw Error(widget, "write <Widget Name=\"name\">, with a small first letter in the name");
            Widgets.Add((name, widget));
        }
    }

    public List<(string Name, XElement Definition)> Widgets { get; } = [];

    /// <summary>The widgets of all files by name.</summary>
    public static Dictionary<string, XElement> LoadAll()
    {
        var all = new Dictionary<string, XElement>();
        foreach (var file in Resources.NamesOf<WidgetFile>().Select(name => Resources.Load<WidgetFile>(name)!))
        {
            foreach (var (name, definition) in file.Widgets)
            {
                // Names repeated within one file are caught here too, since Widgets is a list and
                // accepts duplicates.
                if (!all.TryAdd(name, definition))
                    throw file.Error(definition, $"there is a widget \"{name}\" already");
            }
        }
        return all;
    }
}
