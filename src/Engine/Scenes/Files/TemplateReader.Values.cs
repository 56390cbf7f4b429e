/*
 * Fill gives a component or record its values from the attributes and inner elements of its XML
 * element. Attributes go through ReadText, elements through ReadElement, which calls Fill again
 * for a record and ReadList for a list. References and signal connections are looked up in the Ids
 * of the file and in its tree, so components may be filled only when the whole tree stands. The
 * text readers throw a FormatException without a place, and At adds the line.
 */
namespace Hexmarch.Engine;

using System.Collections;
using System.Xml.Linq;

/// <summary>The saved values of components and records.</summary>
internal sealed partial class TemplateReader
{
    /// <summary>
    /// Attributes and inner elements are fields by name; other elements go to the list that takes what stands inside.
    /// </summary>
    private void Fill(object owner, XElement element)
    {
        var members = SavedClass.Of(owner.GetType()).Members;
        foreach (var attribute in element.Attributes())
        {
            var name = attribute.Name.LocalName;
            // Neither name is looked up among the saved fields of a component: its Id was
            // remembered when it was added, and Enabled sets IsEnabled. On a record both are
            // ordinary field names.
            if (owner is Component component && name is "Id" or "Enabled")
            {
                if (name == "Enabled")
                    component.IsEnabled = At(attribute, () => Value<bool>(attribute.Value));
                continue;
            }
            var member = Find(attribute, name);
            // A signal is not replaced: the text adds connections to the instance that the owner
            // already holds, so the owner must have created it.
            if (member.Type == typeof(Signal))
                At(attribute, () => Connect((Signal)member.Get(owner)!, attribute.Value));
            else
                At(attribute, () => member.Set(owner, ReadText(attribute.Value, member.Type)));
        }

        var inside = members.FirstOrDefault(member => member.Mark is { Inside: true });
        var entries = new List<XElement>();
        foreach (var inner in element.Elements())
        {
            var name = inner.Name.LocalName;
            // A field name comes first: an element named like a saved member is that field, even
            // if a record class has the same name. Without a list for inner elements, an unknown
            // name goes on to Find and is reported there.
            if (inside is not null && members.All(member => member.Name != name))
            {
                entries.Add(inner);
                continue;
            }
            var member = Find(inner, name);
            At(inner, () => member.Set(owner, ReadElement(inner, member.Type)));
        }
        // The list is set in one go after the loop, replacing what an attribute or element of its
        // name has set. Without entries it is left alone, so its earlier content stays.
        if (entries.Count > 0)
            inside!.Set(owner, ReadList(entries, inside.Type));

        SavedMember Find(XObject place, string name) =>
            members.FirstOrDefault(member => member.Name == name)
            ?? throw Error(
                place,
                $"{owner.GetType().Name} has no saved \"{name}\"{Spelling.Hint(name, members.Select(member => member.Name))}"
            );
    }

    private object? ReadElement(XElement element, Type type)
    {
        // A list without inner elements falls through to the text form, with its items between
        // commas.
        if (SavedClass.ItemOf(type) is not null && element.HasElements)
            return ReadList(element.Elements(), type);
        // A record that also has a text form is read as text unless it has attributes. Inner
        // elements alone do not make it be read by fields.
        if (!SavedClass.IsRecord(type) || (ValueText.CanRead(type) && !element.HasAttributes))
            return At(element, () => ReadText(element.Value, type));
        // Fields that the element does not mention keep what the constructor gave them.
        var record = Activator.CreateInstance(type)!;
        Fill(record, element);
        return record;
    }

    /// <summary>An entry is an <c>Item</c>, or an element with the name of the record's class.</summary>
    private IList ReadList(IEnumerable<XElement> elements, Type type)
    {
        var item = SavedClass.ItemOf(type)!;
        // Item means exactly the declared item type. Another name is searched among the classes
        // assignable to it, so a list of a base type can mix derived records.
        return MakeList(
            type,
            [
                .. elements.Select(element =>
                    ReadElement(
                        element,
                        element.Name == "Item"
                            ? item
                            : At(element, () => KnownClasses.Find(element.Name.LocalName, item))
                    )
                ),
            ]
        );
    }

    private static IList MakeList(Type type, object?[] items)
    {
        // An array has a fixed length and is filled by index, while a list starts empty and has to
        // grow by Add.
        var list = type.IsArray
            ? Array.CreateInstance(type.GetElementType()!, items.Length)
            : (IList)Activator.CreateInstance(type)!;
        for (var i = 0; i < items.Length; i++)
        {
            if (type.IsArray)
                list[i] = items[i];
            else
                list.Add(items[i]);
        }
        return list;
    }

    private object? ReadText(string text, Type type)
    {
        // A nullable type is read as its inner type, since a boxed value is the same for both.
        type = Nullable.GetUnderlyingType(type) ?? type;
        // Each part is read by itself: "1 2, 3 4" for a list of Vector2 splits into "1 2" and "3
        // 4" and gives two vectors.
        if (SavedClass.ItemOf(type) is { } item)
            return MakeList(type, [.. ValueText.Split(text).Select(part => ReadText(part, item))]);
        if (ValueText.CanRead(type))
            return ValueText.Read(text, type);
        // The # decides where to look: with it the text is an Id of this file, without it the name
        // of a template. This test must come before the template lookups, which would take "#page"
        // for a template name.
        if (SavedClass.IsReference(type) && text.StartsWith('#'))
            return Refer(text, type);
        if (type == typeof(SceneObject))
            return FindTemplate(text);
        if (SavedClass.IsReference(type))
            return FindComponent(FindTemplate(text), type);
        if (type.IsAssignableTo(typeof(IShared)))
            return Resources.Load(type, text) ?? throw new FormatException($"there is no {type.Name} \"{text}\"");
        throw new FormatException($"a {type.Name} is written as an element with its fields");
    }

    /// <summary>
    /// "#id" in this file, "#id/part" a named child of it, as a scene object or as the component that is wanted.
    /// </summary>
    private object Refer(string text, Type type)
    {
        // "#menu/list/title" gives the steps "menu", "list" and "title": the first is an Id, the
        // others lead from child to child.
        var steps = text[1..].Split('/');
        if (!_ids.TryGetValue(steps[0], out var found))
            throw new FormatException($"nothing here has the Id \"{steps[0]}\"{Spelling.Hint(steps[0], _ids.Keys)}");
        // An Id on a component gives exactly that component if its type fits, which matters when
        // an object has several of one type. Otherwise the search goes on from its scene object.
        if (steps.Length == 1 && type.IsInstanceOfType(found))
            return found;
        var one = found as SceneObject ?? ((Component)found).SceneObject;
        foreach (var step in steps.Skip(1))
        {
            // Only direct children are searched at each step, and the first with the name is
            // taken.
            one =
                one.Children.FirstOrDefault(child => child.Name == step)
                ?? throw new FormatException(
                    $"\"{one.Name}\" has no part \"{step}\"{Spelling.Hint(step, one.Children.Select(child => child.Name))}"
                );
        }

        return type == typeof(SceneObject) ? one : FindComponent(one, type);
    }

    private static Component FindComponent(SceneObject one, Type type) =>
        one.Get(type)
        ?? throw new FormatException(
            $"\"{one.Name}\" has no {type.Name}, only {string.Join(", ", one.Components.Select(component => component.GetType().Name))}"
        );

    /// <summary>"#id.Method", several between commas.</summary>
    private void Connect(Signal signal, string text)
    {
        foreach (var wire in ValueText.Split(text))
        {
            // The last dot separates the method, so Ids and part names may contain dots:
            // "#page/list.Submit" becomes "#page/list" and "Submit".
            var dot = wire.LastIndexOf('.');
            if (!wire.StartsWith('#') || dot < 0)
                throw new FormatException($"\"{wire}\" should be the Id of an object and a method: \"#page.Submit\"");
            // Asking for a SceneObject turns the Id of a component into its object, so all
            // components of that object are candidates, and the first that has the method is
            // connected.
            var target = Refer(wire[..dot], typeof(SceneObject));
            var method = wire[(dot + 1)..];
            var components = ((SceneObject)target).Components;
            signal.Connect(
                components.FirstOrDefault(component => component.Class.FindMethod(method) is not null)
                    ?? throw new FormatException(
                        $"no component of \"{wire[..dot]}\" has the method \"{method}\"{Spelling.Hint(method, components.SelectMany(component => component.Class.MethodNames))}"
                    ),
                method
            );
        }
    }
}
