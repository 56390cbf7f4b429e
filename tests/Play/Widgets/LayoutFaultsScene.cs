/*
 * Builds small screens with one deliberate layout fault each, once as canvas widgets and once as
 * document elements, and checks that LayoutCheck reports that fault and no other. Each case gives
 * the start of the expected message, and an empty one marks a correct screen that could be
 * mistaken for a faulty one. ExpectOnly lets the screen settle before it asks for the faults. The
 * last test shows that Look fails on such a fault until it is allowed.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>One fault of each kind in each toolkit, and correct screens that look like faults.</summary>
public class LayoutFaultsScene : ViewScene
{
    /// <summary>
    /// Widgets that share this style lie on top of each other, which gives the overlap and,
    /// together with Lid, the cover.
    /// </summary>
    private const string Corner = "position: absolute; left: 100px; top: 100px";
    /// <summary>
    /// The negative distance pushes the right edge 100 pixels out of the screen.
    /// </summary>
    private const string Beyond = "position: absolute; right: -100px; top: 100px";
    /// <summary>
    /// Without wrapping, a text longer than 80 pixels is cut off instead of growing the label.
    /// </summary>
    private const string Narrow = "width: 80px; overflow: hidden; white-space: no-wrap";
    /// <summary>
    /// Opaque and larger than the button in the same corner, so it hides the button entirely.
    /// </summary>
    private const string Lid = Corner + "; width: 300px; height: 100px; background-color: #fff";

    protected override DocumentTemplate DefaultView => null!;

    /// <summary>
    /// The last two cases are correct. An open dialog may cover the button behind it, and a button
    /// below the visible part of a scroll can be scrolled to.
    /// </summary>
    [Theory]
    [InlineData("clipped", $"<label style='{Narrow}' text='BTN_HISTORY' />")]
    [InlineData("clipped", $"<button style='{Corner}; min-width: 0; width: 90px' text='BTN_HISTORY' />")]
    [InlineData("overlaps", $"<label style='{Corner}' text='BTN_CLOSE' /><label style='{Corner}' text='BTN_DONE' />")]
    [InlineData("outside", $"<button style='{Beyond}' event='go' />")]
    [InlineData("covered", $"<button style='{Corner}' event='go' /><box style='{Lid}' />")]
    [InlineData("raw key", "<label text='BTN_NOWHERE' />")]
    [InlineData("raw key", "<label text='unit.nobody' />")]
    [InlineData("missing icon", "<icon bind='name' group='Unit' />")]
    [InlineData("Chinese", "<label text='没有翻译的字' />")]
    [InlineData(
        "",
        "<button text='BTN_CLOSE' event='go' /><dialog show='name' title='BTN_DONE'><label text='BTN_CLOSE' /></dialog>"
    )]
    [InlineData(
        "",
        "<scroll style='height: 300px; margin: 0'><box style='height: 2000px' /><button text='BTN_CLOSE' event='go' /></scroll>"
    )]
    public void InACanvas(string fault, string widgets)
    {
        Open(English);
        var screen = Templates.Read("faults.xml", $"<screen>{widgets}</screen>").Clone();
        // One value serves two cases: there is no Unit icon called "nobody", and a name that is
        // not empty opens the dialog with show='name'.
        screen.Get<NodeHelper>()!.SetData(Json.Object().With("name", "nobody"));
        ExpectOnly(fault);
    }

    /// <summary>
    /// As in the canvas, a mask under the upper element makes covering the button legitimate, and
    /// so does a scroll view for what lies further down.
    /// </summary>
    [Theory]
    [InlineData("clipped", $"<Label style='{Narrow}' text='Earlier versions' />")]
    [InlineData("overlaps", $"<Label style='{Corner}' text='Skip' /><Label style='{Corner}' text='Done' />")]
    [InlineData("outside", $"<Button class='btn-action' style='{Beyond}' />")]
    [InlineData("covered", $"<Button class='btn-action' style='{Corner}' /><Element style='{Lid}' />")]
    [InlineData("raw key", "<Label text='BTN_NOWHERE' />")]
    [InlineData("missing icon", "<IconView />")]
    [InlineData("Chinese", "<Label text='没有翻译的字' />")]
    [InlineData(
        "",
        $"<Button style='{Corner}' text='Skip' /><Element class='dialog-mask' /><Label style='{Lid}' text='Done' />"
    )]
    [InlineData(
        "",
        "<ScrollView style='height: 300px'><Element style='height: 2000px' /><Button text='Skip' /></ScrollView>"
    )]
    public void InADocument(string fault, string elements)
    {
        Open(English);
        var document = new SceneObject("document").Add<Document>();
        document.Panel = Scenes.Find<PanelSettings>();
        document.Template = DocumentTemplate.Read("faults.xml", $"<Document>{elements}</Document>");
        document.Root!.AddStyleSheet(Resources.Load<StyleSheet>("theme")!);
        // Only the "missing icon" case has an IconView, so the others skip this.
        document.Root.Find<IconView>()?.Load("Unit", "nobody");
        ExpectOnly(fault);
    }

    [Fact]
    public void AScreenshotWithAFaultFailsItsTestUnlessTheFaultIsAllowed()
    {
        Open(English);
        Templates.Read("faults.xml", "<screen><label text='BTN_NOWHERE' /></screen>").Clone();
        Assert.Contains("raw key", Assert.ThrowsAny<Exception>(() => Look("raw-key")).Message);
        // The allowance is given by a piece of the fault's text. The same screenshot then passes,
        // although the raw key is still on the screen.
        AllowLayoutFault("BTN_NOWHERE");
        Look("raw-key");
    }

    /// <summary>
    /// Single makes a second report fail the test, so a fault may not show up under another kind as
    /// well.
    /// </summary>
    private void ExpectOnly(string fault)
    {
        Settle();
        var faults = LayoutCheck.Faults();
        if (fault == "")
            Assert.Empty(faults);
        else
            Assert.StartsWith(fault, Assert.Single(faults));
    }
}
