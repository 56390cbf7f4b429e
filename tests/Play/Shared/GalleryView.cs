namespace project.game.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>The main view of the toolkit's scenes: a table with a button for everything that can be opened.</summary>
public sealed class GalleryView : Component
{
    public static DocumentTemplate Template(params string[] uses) =>
        DocumentTemplate.Read(
            "GalleryView.xml",
            $"""
            <Document>
              {string.Concat(uses.Select(name => $"<Uses template=\"{name}\" />"))}
              <Element style="flex: 1; background-image: linear-gradient(180deg, #a9cbd8, #9db872); justify-content: end">
                <Element name="buttons" style="flex-direction: row; flex-wrap: wrap; gap: 16px; padding: 60px" />
              </Element>
            </Document>
            """
        );

    public static void Offer(string caption, Action open)
    {
        var buttons = ViewRoot.Get<GalleryView>()!.SceneObject.Get<Document>()!.Root!.Find("buttons")!;
        buttons.Append(new ActionButton(caption)).OnClick(open);
    }
}
