namespace Hexmarch.Documents;

using System.Xml;
using System.Xml.Linq;

/// <summary>
/// A tree of elements from a file of <c>content/documents</c>, cloned as often as it is needed. How a file looks:
/// <c>docs/documents.md</c>.
/// </summary>
public sealed class DocumentTemplate : IShared
{
    private static readonly HashSet<string> _beingRead = [];

    private readonly List<Func<DocumentTemplate>> _names = [];
    private readonly List<Node> _roots = [];
    private List<DocumentTemplate>? _references;

    /// <summary>The file's name without folder: the view of this name shows it.</summary>
    public string Name { get; }
    /// <summary>The templates that this one names, in the order of the file. Two may name one another, so they are read when somebody asks.</summary>
    public IReadOnlyList<DocumentTemplate> References => _references ??= [.. _names.Select(find => find()).Distinct()];

    private sealed record Node(Func<Element> Make, string File, int Line, Dictionary<string, string> Attributes, List<Node> Children, DocumentTemplate? Included);

    private DocumentTemplate(string name) => Name = name;

    /// <summary>Reads a file; a mistake throws a <see cref="TemplateException"/> with its line and the nearest known word.</summary>
    public static DocumentTemplate Read(string file, string text)
    {
        var template = new DocumentTemplate(Path.GetFileNameWithoutExtension(file));
        _beingRead.Add(file);
        try
        {
            using var xml = XmlReader.Create(new StringReader(text));
            var root = XDocument.Load(xml, LoadOptions.SetLineInfo).Root!;
            if (root.Name != "Document") throw Mistake(file, root, $"a document's file begins with Document, not with {root.Name}");
            foreach (var element in root.Elements())
                if (element.Name == "Uses") template._names.Add(() => Find(file, element));
                else template._roots.Add(template.ReadNode(file, element));
        }
        catch (XmlException e) { throw new TemplateException(file, e.LineNumber, e.Message); }
        finally { _beingRead.Remove(file); }
        return template;
    }

    /// <summary>Makes the whole tree anew inside the parent. An attribute that its element does not know throws like any mistake.</summary>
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
            if (_beingRead.Contains($"documents/{element.Attribute("template")?.Value}.xml")) throw Mistake(file, element, "the document includes itself");
            included = Find(file, element);
            _names.Add(() => included);
            attributes.Remove("template");
        }
        else
        {
            var type = Try(file, element, () => KnownClasses.Find(element.Name.LocalName, typeof(Element)));
            make = () => (Element)Activator.CreateInstance(type)!;
        }
        return new(make, file, ((IXmlLineInfo)element).LineNumber, attributes, [.. element.Elements().Select(child => ReadNode(file, child))], included);
    }

    private static DocumentTemplate Find(string file, XElement element)
    {
        var name = element.Attribute("template")?.Value ?? throw Mistake(file, element, $"{element.Name} needs the name of a template");
        return BuiltIn.Load<DocumentTemplate>(name)
            ?? throw Mistake(file, element, $"there is no document \"{name}\"{Spelling.Hint(name, Resources.NamesOf<DocumentTemplate>())}");
    }

    private static T Try<T>(string file, XElement element, Func<T> read)
    {
        try { return read(); }
        catch (FormatException mistake) { throw Mistake(file, element, mistake.Message); }
    }

    private static TemplateException Mistake(string file, XElement at, string mistake) => new(file, ((IXmlLineInfo)at).LineNumber, mistake);
}
