/*
 * Expands one use of a widget into a new element tree. Build settles the parameter values, sorts
 * the content of the use and maps the ids before it calls Copy, which needs all three while it
 * walks the definition. Copy fills attributes through AttributesOf and Fill, and TakeSlot hands
 * out the sorted content. That content is moved out of the use, not copied, so an instance is good
 * for one Build.
 */
namespace Hexmarch.Engine;

using System.Text.RegularExpressions;
using System.Xml.Linq;

/// <summary>One use of a widget: builds its definition's tree with the parameters and the content of that use.</summary>
internal sealed partial class WidgetUse(XElement definition, XElement use, SourceLine line, int number)
{
    /// <summary>Attributes that a use adds to, instead of replacing them, and what stands between the two values.</summary>
    private static readonly Dictionary<string, string> Joints = new()
    {
        ["class"] = " ",
        ["style"] = ";",
        ["classes"] = ";",
    };

    private readonly Dictionary<string, string> _values = [];
    private readonly Dictionary<string, string> _ids = [];
    private readonly Dictionary<string, List<XElement>> _slots = [];
    private readonly List<XElement> _components = [];

    public XElement Build()
    {
        // With w="40" in the definition, a use without w gets 40 and one with w="60" gets 60,
        // while w="" empties the parameter instead of falling back to 40.
        foreach (var parameter in definition.Attributes().Where(parameter => parameter.Name != "Name"))
            _values[parameter.Name.LocalName] = use.Attribute(parameter.Name)?.Value ?? parameter.Value;
        SortContent();

        // A definition may hold several alternatives side by side: the first whose If and Unless
        // allow it is built, the others are ignored.
        var root =
            definition.Elements().FirstOrDefault(IsWanted)
            ?? throw new FormatException($"<{use.Name}> lacks a parameter");
        foreach (var id in root.DescendantsAndSelf().Attributes("Id"))
            _ids[id.Value] = $"{id.Value}~{number}";
        // Replaces the numbered id from the loop, so that references inside the widget follow the
        // id given by the use: with root id box and given id shop, #box becomes #shop.
        if (root.Attribute("Id") is { } own && use.Attribute("Id") is { } given)
            _ids[own.Value] = given.Value;

        var built = Copy(root);
        built.Add(_components);
        foreach (var attribute in use.Attributes().Where(attribute => !_values.ContainsKey(attribute.Name.LocalName)))
            PassOn(attribute, built);
        // Copy removes each slot that it fills, so a key still present after it names content that
        // no copied Slot took, for instance because the condition of that Slot failed.
        if (_slots.Keys.FirstOrDefault() is { } slot)
        {
            throw new FormatException(
                slot == "" ? $"<{use.Name}> takes nothing inside" : $"<{use.Name}> has no slot \"{slot}\""
            );
        }

        return built;
    }

    private static void PassOn(XAttribute attribute, XElement to)
    {
        var value = attribute.Value;
        if (Joints.TryGetValue(attribute.Name.LocalName, out var joint) && to.Attribute(attribute.Name) is { } own)
            value = own.Value + joint + value;
        to.SetAttributeValue(attribute.Name, value);
    }

    /// <summary>Components go on the widget's own object, everything else into a slot.</summary>
    private void SortContent()
    {
        foreach (var inner in use.Elements().ToList())
        {
            // An element without a parent can later join the new tree as the same object, whereas
            // XLinq would add a clone of one still in a tree. The loop runs over a list because
            // this changes the children of the use.
            inner.Remove();
            if (!WidgetExpander.IsWidget(inner) && inner.Name.LocalName is not ("Object" or "Include"))
            {
                _components.Add(inner);
                continue;
            }
            var slot = inner.Attribute("slot")?.Value ?? "";
            inner.SetAttributeValue("slot", null);
            _slots.TryAdd(slot, []);
            _slots[slot].Add(inner);
        }
        // Lets conditions ask for content: If="{slot-footer}" holds when the use put something
        // into the slot footer. A declared parameter of that name keeps its value.
        foreach (var name in definition.Descendants("Slot").Attributes("For"))
            _values.TryAdd("slot-" + name.Value, _slots.ContainsKey(name.Value) ? "true" : "");
    }

    private bool IsWanted(XElement element)
    {
        var required = element.Attribute("If") is not { } condition || IsSet(condition);
        var excluded = element.Attribute("Unless") is { } exception && IsSet(exception);
        return required && !excluded;

        bool IsSet(XAttribute attribute) => Fill(attribute.Value) is not ("" or "false");
    }

    private XElement Copy(XElement element)
    {
        var copy = new XElement(element.Name, AttributesOf(element));
        copy.AddAnnotation(line);
        foreach (var inner in element.Elements().Where(IsWanted))
        {
            if (inner.Name == "Slot")
                copy.Add(TakeSlot(inner));
            else
                copy.Add(Copy(inner));
        }
        return copy;
    }

    /// <summary>What the slot says holds for everything put into it that does not say otherwise.</summary>
    private List<XElement> TakeSlot(XElement slot)
    {
        // Taking the entry out gives the content to the first matching Slot of the walk; a second
        // one of the same name stays empty.
        if (!_slots.Remove(slot.Attribute("For")?.Value ?? "", out var content))
            return [];
        foreach (var element in content)
        {
            foreach (var attribute in AttributesOf(slot))
            {
                var isOfObject = char.IsUpper(attribute.Name.LocalName[0]);
                if (isOfObject || (WidgetExpander.IsWidget(element) && element.Attribute(attribute.Name) is null))
                    element.SetAttributeValue(attribute.Name, attribute.Value);
            }
        }
        return content;
    }

    /// <summary>An attribute that its parameters leave empty is left out.</summary>
    private IEnumerable<XAttribute> AttributesOf(XElement element)
    {
        foreach (var attribute in element.Attributes())
        {
            var name = attribute.Name.LocalName;
            if (name is "If" or "Unless" or "For")
                continue;
            // References are renamed before parameters are filled, so a #name inside a value
            // passed by the use is not mistaken for an id of the widget. An Id itself is looked up
            // as written, without filling.
            var value = name == "Id" ? _ids[attribute.Value] : Fill(Reference().Replace(attribute.Value, OwnId));
            if (value != "")
                yield return new(name, value);
        }
    }

    /// <summary>
    /// With number 3, #bar becomes #bar~3 if the widget has an id bar; a word that is none of its
    /// ids, such as a colour, stays as it is.
    /// </summary>
    private string OwnId(Match reference) =>
        _ids.TryGetValue(reference.Groups[1].Value, out var id) ? "#" + id : reference.Value;

    /// <summary>"{a}" is a parameter, "{a|b}" the first that is set; "[...]" vanishes unless all parameters in it are set.</summary>
    private string Fill(string text) =>
        GroupOrParameter()
            .Replace(
                text,
                match =>
                {
                    if (match.Value[0] == '{')
                        return ValueOf(match);
                    // With w set to 40, "[width: {w}px]" gives "width: 40px" without the brackets;
                    // with w empty the whole group goes.
                    var inside = match.Value[1..^1];
                    return Parameter().Matches(inside).All(parameter => ValueOf(parameter) != "")
                        ? Parameter().Replace(inside, ValueOf)
                        : "";
                }
            );

    private string ValueOf(Match parameter)
    {
        // The first value that is not empty ends the search, so in "{a|b}" an undeclared b is
        // reported only when a is empty.
        foreach (var name in parameter.Value[1..^1].Split('|'))
        {
            if (!_values.TryGetValue(name, out var value))
            {
                throw new FormatException(
                    $"the widget \"{use.Name}\" uses \"{name}\" without declaring it{Spelling.Hint(name, _values.Keys)}"
                );
            }

            if (value != "")
                return value;
        }
        return "";
    }

    [GeneratedRegex(@"#(\w+)")]
    private static partial Regex Reference();

    [GeneratedRegex(@"\{[a-z][\w|-]*\}")]
    private static partial Regex Parameter();

    /// <summary>
    /// Brackets with no parameter inside do not match and stay in the text.
    /// </summary>
    [GeneratedRegex(@"\[[^\[\]]*\{[a-z][^\[\]]*\]|\{[a-z][\w|-]*\}")]
    private static partial Regex GroupOrParameter();
}

/// <summary>The source line of an element that was not read from the file.</summary>
internal sealed record SourceLine(int Number);
