/*
 * Checks how documents live on a panel: when their trees appear, in which order they stand, and
 * what becomes of them when objects are switched off or destroyed. Show makes a document on the
 * panel settings that the base class created, and the tests then look at the children of the
 * panel's root.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

public class DocumentTests : PanelTest
{
    private static readonly DocumentTemplate Page = DocumentTemplate.Read(
        "page.xml",
        """<Document><Label name="title" text="a" /></Document>"""
    );

    private Document Show(string name, float order)
    {
        var document = new SceneObject(name).Add<Document>();
        document.Panel = Scenes.Find<PanelSettings>();
        document.Template = Page;
        document.Order = order;
        return document;
    }

    [Fact]
    public void ADocumentStandsAtOnceComesAndGoesWithItsObjectAndKeepsItsTree()
    {
        var menu = Show("menu", 5);
        var battle = Show("battle", 0);
        Assert.Same(Panel, menu.Root!.Find("title")!.Panel); // before any frame
        var popUp = new Element();
        Panel.Root.Add(popUp);
        var later = Show("later", 5);
        // The lower order comes first and equal orders keep the order of creation. The pop-up
        // stays last although a document was added after it.
        Assert.Equal([battle.Root!, menu.Root, later.Root!, popUp], Panel.Root.Children);

        menu.Root.Find<Label>("title")!.Text = "b";
        menu.SceneObject.Active = false;
        Step();
        Assert.Null(menu.Root.Panel);
        Assert.Equal([battle, later], Scenes.FindAll<Document>());
        menu.SceneObject.Active = true;
        // The tree was kept, not read again, so the changed text is still there, and the document
        // returns below the pop-up at index 3.
        Assert.Equal(("b", 3), (menu.Root.Find<Label>("title")!.Text, Panel.Root.Children.ToList().IndexOf(popUp)));

        var heard = 0;
        Panel.Root.On<Click>(_ => heard++, trickles: true); // above all documents
        menu.Root.Find("title")!.Send(new Click());
        Scenes.Find<PanelSettings>()!.Scale = 2; // and every frame another one
        Step();
        // Scale 2 halves the 1280 x 720 of the panel to 640 x 360.
        Assert.Equal((1, 640, 360), (heard, menu.Root.Width, menu.Root.Height));
        Panel.Pixels = default; // a minimised window
        Step();
        // A size of zero is not laid out; the last one stays.
        Assert.Equal(640, menu.Root.Width);
    }

    [Fact]
    public void NothingKeepsTheKeysWhenAPanelEndsAfterItsDocuments()
    {
        var menu = Show("menu", 0);
        var field = new TextField();
        menu.Root!.Add(field);
        field.TakeFocus();
        Assert.NotNull(Panel.Focus);
        // The document goes first and its panel second, within the same frame, while the field
        // inside still has the focus.
        menu.SceneObject.Destroy();
        Scenes.Find<PanelSettings>()!.SceneObject.Destroy();
        Step();
        Assert.Null(Panel.Focus);
    }
}
