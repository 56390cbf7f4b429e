namespace Hexmarch.Documents;

using System.Xml;
using System.Xml.Linq;

/// <summary>
/// A tree of elements from a file of <c>content/documents</c>, cloned as often as it is needed. How a file looks:
/// <c>docs/documents.md</c>.
/// </summary>
public sealed class DocumentTemplate : IShared
{
    private readonly List<DocumentTemplate> _references = [];
    private readonly List<Node> _roots = [];

    /// <summary>The file's name without folder: the view of this name shows it.</summary>
    public string Name { get; }
    /// <summary>The templates that this one names, in the order of the file.</summary>
    public IReadOnlyList<DocumentTemplate> References => _references;

    private sealed record Node(Func<Element> Make, string File, int Line, Dictionary<string, string> Attributes, List<Node> Children, DocumentTemplate? Included);

    private DocumentTemplate(string name) => Name = name;

    /// <summary>Reads a file; a mistake throws a <see cref="TemplateException"/> with its line and the nearest known word.</summary>
    public static DocumentTemplate Read(string file, string text)
    {
        var template = new DocumentTemplate(Path.GetFileNameWithoutExtension(file));
        try
        {
            using var xml = XmlReader.Create(new StringReader(text));
            var root = XDocument.Load(xml, LoadOptions.SetLineInfo).Root!;
            if (root.Name != "Document") throw Mistake(file, root, $"a document's file begins with Document, not with {root.Name}");
            foreach (var element in root.Elements())
                if (element.Name == "Uses") template.Refer(file, element);
                else template._roots.Add(template.ReadNode(file, element));
        }
        catch (XmlException e) { throw new TemplateException(file, e.LineNumber, e.Message); }
        // What an element does not understand shows when one is made.
        template.CloneInto(new Element());
        return template;
    }

    /// <summary>Makes the whole tree anew inside the parent.</summary>
    public void CloneInto(Element parent)
    {
        foreach (var node in _roots) parent.Add(Make(node));
    }

    private static Element Make(Node node)
    {
        var element = node.Make();
        var attributes = new ElementAttributes(node.Attributes);
        try
        {
            element.Read(attributes);
            attributes.CheckAllRead(element);
        }
        catch (FormatException mistake) { throw new TemplateException(node.File, node.Line, mistake.Message); }
        node.Included?.CloneInto(element);
        foreach (var child in node.Children) element.Add(Make(child));
        return element;
    }

    private Node ReadNode(string file, XElement element)
    {
        var attributes = element.Attributes().ToDictionary(attribute => attribute.Name.LocalName, attribute => attribute.Value);
        DocumentTemplate? included = null;
        Func<Element> make = () => new();
        if (element.Name == "Include")
        {
            included = Refer(file, element);
            attributes.Remove("template");
        }
        else
        {
            var type = Try(file, element, () => KnownClasses.Find(element.Name.LocalName, typeof(Element)));
            make = () => (Element)Activator.CreateInstance(type)!;
        }
        return new(make, file, ((IXmlLineInfo)element).LineNumber, attributes, [.. element.Elements().Select(child => ReadNode(file, child))], included);
    }

    private DocumentTemplate Refer(string file, XElement element)
    {
        var name = element.Attribute("template")?.Value ?? throw Mistake(file, element, $"{element.Name} needs the name of a template");
        var found = BuiltIn.Load<DocumentTemplate>(name)
            ?? throw Mistake(file, element, $"there is no document \"{name}\"{Spelling.Hint(name, Resources.NamesOf<DocumentTemplate>())}");
        if (!_references.Contains(found)) _references.Add(found);
        return found;
    }

    private static T Try<T>(string file, XElement element, Func<T> read)
    {
        try { return read(); }
        catch (FormatException mistake) { throw Mistake(file, element, mistake.Message); }
    }

    private static TemplateException Mistake(string file, XElement at, string mistake) => new(file, ((IXmlLineInfo)at).LineNumber, mistake);
}
