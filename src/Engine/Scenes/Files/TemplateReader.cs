/*
 * Read expands the widgets of the text and walks the elements twice. The first walk, through
 * ReadObject, ReadInside and ReadComponent, creates objects and components, collects Ids in _ids
 * and queues each component element in _unfilled. The second takes that queue and calls Fill, when
 * each Id is known. Both collections belong to one reader and so to one file, while _beingRead is
 * shared by all readers, because filling or including may start another template.
 */
namespace Hexmarch.Engine;

using System.Numerics;
using System.Xml.Linq;

/// <summary>
/// Builds the objects of one template file: first the tree with all its components, then their values, so that
/// everything can refer to everything.
/// </summary>
internal sealed partial class TemplateReader : MarkupReader
{
    /// <summary>
    /// The setters throw without a place, and ReadObject adds the line. Scale takes one number for
    /// all axes or three: "2" becomes (2, 2, 2), and "1 2 1" is read as a vector. It is trimmed
    /// first, so that a space at the end does not make one number look like several.
    /// </summary>
    private static readonly Dictionary<string, Action<SceneObject, string>> _attributes = new()
    {
        ["Name"] = (one, text) => one.Name = text,
        ["Active"] = (one, text) => one.Active = Value<bool>(text),
        ["Layer"] = (one, text) =>
            one.Layer = Value<int>(text) is >= 0 and < 32 and var layer
                ? layer
                : throw new FormatException("a layer is a number from 0 to 31"),
        ["Position"] = (one, text) => one.LocalPosition = Value<Vector3>(text),
        ["Angles"] = (one, text) => one.LocalAngles = Value<Vector3>(text),
        ["Scale"] = (one, text) =>
            one.LocalScale = text.Trim().Contains(' ') ? Value<Vector3>(text) : new(Value<float>(text)),
    };

    /// <summary>
    /// Templates may refer to one another: a cyclic reference gets the template that is still being read.
    /// </summary>
    private static readonly Dictionary<string, SceneObject> _beingRead = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>
    /// Objects and components share these Ids, so one Id cannot stand for both. Upper and lower
    /// case differ.
    /// </summary>
    private readonly Dictionary<string, object> _ids = [];
    private readonly List<(Component Component, XElement Element)> _unfilled = [];

    private TemplateReader(string file)
        : base(file) { }

    /// <summary>
    /// The template of an <c>Object</c>, or of a <c>Scene</c>: then its roots hang on an object with the file's name.
    /// </summary>
    /// <param name="written">gets the components of this file with their lines</param>
    public static SceneObject Read(string file, string text, List<(Component, int)>? written = null)
    {
        // For "templates/menu.xml" the key is "templates/menu" and the object is called "menu".
        // Lookups put "templates/" before a name, so the path has to come in this form for them to
        // find it.
        var name = Path.ChangeExtension(file, null);
        // The object is registered before anything is read, so a reference that leads back here
        // gets this same object, which is filled by the time Read returns.
        var template = _beingRead[name] = SceneObject.Detached(Path.GetFileName(name));
        try
        {
            var reader = new TemplateReader(file);
            reader.Read(new WidgetExpander(file).Expand(text), template);
            // The queue still has each component with its element after filling, so it also serves
            // to report the lines. Nothing is added if reading fails.
            written?.AddRange(reader._unfilled.Select(one => (one.Component, LineOf(one.Element))));
            return template;
        }
        finally
        {
            // The entry goes away on failure too, or later lookups would get the half-built
            // object.
            _beingRead.Remove(name);
        }
    }

    private void Read(XElement root, SceneObject template)
    {
        if (root.Name == "Scene" && root.FirstAttribute is { } attribute)
            throw Error(attribute, "a Scene has objects and nothing else");
        if (root.Name == "Scene")
            ReadInside(root, template);
        else if (root.Name == "Object")
            ReadObject(root, template);
        else
            throw Error(root, $"a template begins with Object or Scene, not with {root.Name}");
        // Filling waits for the whole tree, so an element may refer to an Id further down. It runs
        // in document order.
        foreach (var (component, element) in _unfilled)
            Fill(component, element);
    }

    private void ReadObject(XElement element, SceneObject one)
    {
        foreach (var attribute in element.Attributes())
        {
            var name = attribute.Name.LocalName;
            if (name == "Id")
            {
                Remember(attribute, one);
            }
            else if (name == "Template" && element.Name == "Include")
            {
                // ReadIncluded has already used this attribute. On an Object it is not skipped and
                // ends in the error below.
                continue;
            }
            else if (_attributes.TryGetValue(name, out var set))
            {
                At(attribute, () => set(one, attribute.Value));
            }
            else
            {
                throw Error(
                    attribute,
                    $"an object has no \"{name}\"{Spelling.Hint(name, [.. _attributes.Keys, "Id"])}"
                );
            }
        }
        ReadInside(element, one);
    }

    private void ReadInside(XElement element, SceneObject parent)
    {
        foreach (var inner in element.Elements())
        {
            // The new object is appended before its content is read. An element that is neither
            // Object nor Include is taken for a component.
            if (inner.Name == "Object")
                ReadObject(inner, parent.Append(SceneObject.Detached("")));
            else if (inner.Name == "Include")
                ReadObject(inner, parent.Append(ReadIncluded(inner)));
            else
                ReadComponent(inner, parent);
        }
    }

    private SceneObject ReadIncluded(XElement element)
    {
        var name = element.Attribute("Template")?.Value ?? throw Error(element, "Include needs the name of a Template");
        // A reference to a template still being read is allowed, but an include needs a copy, and
        // the template is not complete enough to be copied.
        if (_beingRead.ContainsKey($"templates/{name}"))
            throw Error(element, $"the template \"{name}\" includes itself");
        // The copy lets the attributes and inner elements of the Include change this use without
        // touching the shared template.
        return At(element, () => FindTemplate(name)).Copy();
    }

    /// <summary>
    /// Templates being read are asked first, which ends a cycle of references.
    /// </summary>
    private static SceneObject FindTemplate(string name) =>
        _beingRead.GetValueOrDefault($"templates/{name}")
        ?? Templates.Find(name)
        ?? throw new FormatException(
            $"there is no template \"{name}\"{Spelling.Hint(name, Resources.NamesOf<SceneObject>())}"
        );

    /// <summary>What an included template has already is filled further instead of added.</summary>
    private void ReadComponent(XElement element, SceneObject one)
    {
        var type = At(element, () => KnownClasses.Find(element.Name.LocalName, typeof(Component)));
        // This holds for elements directly in the Include. Inside an Object within it the parent
        // is that Object, and a component is added.
        var component = (element.Parent!.Name == "Include" ? one.Get(type) : null) ?? one.Add(type);
        // The Id is entered now, not in Fill, because components filled earlier may refer to it.
        if (element.Attribute("Id") is { } id)
            Remember(id, component);
        _unfilled.Add((component, element));
    }

    private void Remember(XAttribute id, object one)
    {
        if (!_ids.TryAdd(id.Value, one))
            throw Error(id, $"the Id \"{id.Value}\" is taken");
    }

    private static T Value<T>(string text) => (T)ValueText.Read(text, typeof(T));
}
