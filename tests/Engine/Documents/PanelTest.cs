/*
 * Gives tests a panel to put elements on and ways to fill and touch it. The constructor makes the
 * panel through a PanelSettings in the scene, Show adds elements to it, and Press plays a pointer
 * over them.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>A panel of 1280 x 720 on the stage, without a window.</summary>
public abstract class PanelTest : StageTest
{
    protected Panel Panel { get; }

    protected PanelTest() => Panel = new SceneObject("panel").Add<PanelSettings>().Panel;

    /// <summary>
    /// Fails the test if reading the sheet logs anything.
    /// </summary>
    protected static StyleSheet Sheet(string text)
    {
        using var log = new LogCapture();
        var sheet = StyleSheet.Read("test.css", text);
        Assert.Empty(log.Texts);
        return sheet;
    }

    /// <summary>Elements as a file describes them.</summary>
    protected Element Show(string elements, string style = "")
    {
        var page = new Element();
        page.AddStyleSheet(Sheet(style));
        DocumentTemplate.Read("test.xml", $"<Document>{elements}</Document>").CloneInto(page);
        Panel.Root.Add(page);
        // Runs a frame so that the elements have their places when the caller asks for them, as
        // Middle does.
        Step();
        return page;
    }

    protected static Vector2 Middle(Element element) => new(element.WorldRect.MidX, element.WorldRect.MidY);

    /// <summary>
    /// Without a place of release the pointer is lifted where it went down; otherwise it travels
    /// there first, still pressed.
    /// </summary>
    protected void Press(Vector2 at, Vector2? release = null)
    {
        Panel.Move(0, at);
        Panel.Down(0, at);
        if (release is { } end)
            Panel.Move(0, end);
        Panel.Up(0, release ?? at);
    }
}
