namespace Hexmarch.Engine.Documents;

/// <summary>
/// The code behind a document: a component on the same object, added after it. Its view model is bound to every element
/// of the document that names a path.
/// </summary>
public abstract class DocumentView<TContext> : Component
    where TContext : class, new()
{
    public TContext BindingContext { get; } = new();
    protected ObjectProvider ObjectProvider { get; } = new();

    public Document Document { get; private set; } = null!;
    public Element Root => Document.Root!;

    protected override void WhenCreated()
    {
        Document =
            SceneObject.Get<Document>()
            ?? throw new InvalidOperationException("a document view needs a document on its object");
        Root.Bind(BindingContext, ObjectProvider);
    }

    protected override void WhenDestroyed()
    {
        if (Document?.Root is { } root)
            root.Unbind(ObjectProvider);
    }
}
