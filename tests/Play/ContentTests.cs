/*
 * Loads all scene object templates and document templates that Resources can name and gathers
 * their error messages, so that one run reports every broken one instead of stopping at the first.
 * The stage and the content folder are set up before the test and the stage is ended after it.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>Everything that the game may ask for by name, with all of its components and elements known.</summary>
public sealed class ContentTests : IDisposable
{
    public ContentTests()
    {
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
    }

    public void Dispose() => Stage.End();

    [Fact]
    public void EveryTemplateAndDocumentIsWithoutErrors()
    {
        var errors = new List<string>();
        foreach (var name in Resources.NamesOf<SceneObject>())
            Try(() => Templates.Find(name));
        foreach (var name in Resources.NamesOf<DocumentTemplate>())
            Try(() => Resources.Load<DocumentTemplate>(name)!.CloneInto(new Element()));
        Assert.Empty(errors);

        void Try(Action read)
        {
            // Only template errors are gathered; any other exception ends the test at once.
            try
            {
                read();
            }
            catch (TemplateException error)
            {
                errors.Add(error.Message);
            }
        }
    }
}
