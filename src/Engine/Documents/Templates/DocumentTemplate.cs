namespace Hexmarch.Engine.Documents;

/// <summary>
/// A tree of elements from a file of <c>content/documents</c>, cloned as often as it is needed. How a file looks:
/// <c>docs/documents.md</c>.
/// </summary>
public sealed class DocumentTemplate : IShared
{
    private readonly string _file;
    private readonly List<Node> _roots;
    private readonly List<Func<DocumentTemplate>> _names;
    private List<DocumentTemplate>? _references;

    internal DocumentTemplate(string file, List<Node> roots, List<Func<DocumentTemplate>> names)
    {
        _file = file;
        Name = Path.GetFileNameWithoutExtension(file);
        _roots = roots;
        _names = names;
    }

    /// <summary>The file's name without folder: the view of this name shows it.</summary>
    public string Name { get; }

    /// <summary>
    /// The templates that this one names, in the order of the file. Two may name one another, so they are loaded
    /// lazily.
    /// </summary>
    public IReadOnlyList<DocumentTemplate> References => _references ??= [.. _names.Select(find => find()).Distinct()];

    /// <summary>An element of the file with its line.</summary>
    internal sealed record Node(
        Func<Element> Make,
        string File,
        int Line,
        Dictionary<string, string> Attributes,
        List<Node> Children,
        DocumentTemplate? Included
    );

    /// <summary>
    /// Reads a file; an error throws a <see cref="TemplateException"/> with its line and the nearest known word.
    /// </summary>
    public static DocumentTemplate Read(string file, string text) => new DocumentReader(file).Read(text);

    /// <summary>
    /// Makes the whole tree anew inside the parent. An attribute that its element does not know throws too.
    /// </summary>
    public void CloneInto(Element parent)
    {
        parent.ContentFile = _file;
        foreach (var node in _roots)
            parent.Add(Make(node));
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
        catch (FormatException error)
        {
            throw new TemplateException(node.File, node.Line, error.Message);
        }
        node.Included?.CloneInto(element);
        foreach (var child in node.Children)
            element.Add(Make(child));
        return element;
    }
}
