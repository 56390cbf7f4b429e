/*
 * Turns the XML of a document into a DocumentTemplate. Read goes through the elements under the
 * root, collects Uses in _names and hands the others to ReadNode, which goes down the tree. Nodes
 * hold functions that make elements, not the elements themselves.
 */
namespace Hexmarch.Engine.Documents;

using System.Xml.Linq;

/// <summary>Reads the file of one document.</summary>
internal sealed class DocumentReader(string file) : MarkupReader(file)
{
    /// <summary>
    /// Shared by all readers, so that one started while another is still reading can see that
    /// file's name.
    /// </summary>
    private static readonly HashSet<string> _beingRead = [];

    private readonly List<Func<DocumentTemplate>> _names = [];

    public DocumentTemplate Read(string text)
    {
        var roots = new List<DocumentTemplate.Node>();
        _beingRead.Add(Path.GetFileNameWithoutExtension(File));
        try
        {
            var root = Parse(text);
            if (root.Name != "Document")
                throw Error(root, $"a document's file begins with Document, not with {root.Name}");
            foreach (var element in root.Elements())
            {
                // The template is looked up only when the function is called, so documents that
                // use each other can both be read.
                if (element.Name == "Uses")
                    _names.Add(() => Find(element));
                else
                    roots.Add(ReadNode(element));
            }
        }
        finally
        {
            // Runs after a failure too; a name left behind would make later includes of this file
            // look like a circle.
            _beingRead.Remove(Path.GetFileNameWithoutExtension(File));
        }
        return new(File, roots, _names);
    }

    private DocumentTemplate.Node ReadNode(XElement element)
    {
        var attributes = element
            .Attributes()
            .ToDictionary(attribute => attribute.Name.LocalName, attribute => attribute.Value);
        DocumentTemplate? included = null;
        Func<Element> make = () => new();
        if (element.Name == "Include")
        {
            // Has to come before Find, which starts to load the template. A missing name becomes
            // "" here and is reported by Find.
            if (_beingRead.Contains(Path.GetFileName(element.Attribute("template")?.Value) ?? ""))
                throw Error(element, "the document includes itself");
            included = Find(element);
            _names.Add(() => included);
            attributes.Remove("template");
        }
        else
        {
            var type = At(element, () => KnownClasses.Find(element.Name.LocalName, typeof(Element)));
            // The type is looked up once, while reading; each call then makes a new element, which
            // needs a constructor without parameters.
            make = () => (Element)Activator.CreateInstance(type)!;
        }
        return new(make, File, LineOf(element), attributes, [.. element.Elements().Select(ReadNode)], included);
    }

    private DocumentTemplate Find(XElement element)
    {
        var name =
            element.Attribute("template")?.Value
            ?? throw Error(element, $"{element.Name} needs the name of a template");
        return BuiltIn.Load<DocumentTemplate>(name)
            ?? throw Error(
                element,
                $"there is no document \"{name}\"{Spelling.Hint(name, Resources.NamesOf<DocumentTemplate>())}"
            );
    }
}
