/*
 * Feeds small made-up templates and pages to the two static checks and compares what they report.
 * The theory wraps one widget in a template, runs BindingCheck against a handful of declared keys
 * and expects either nothing or exactly one error. The fact binds a page to a template and asks
 * HandlerCheck which handlers no control raises. Both need the stage and the content folder that
 * the constructor sets up, and xunit repeats that, with Dispose, for every case.
 */
namespace Hexmarch.Tests;

using Hexmarch.Bindings;
using Hexmarch.Engine;
using Kiv;

/// <summary>Keys that a template uses and no page declares, and handlers that no control reaches.</summary>
public sealed class BindingCheckTests : IDisposable
{
    public BindingCheckTests()
    {
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
    }

    public void Dispose() => Stage.End();

    [Theory]
    [InlineData("<button event='showSetting' text='BTN_OK' show='user.gold > 3' />", "")]
    [InlineData("<label values='task-new, attr.13' format='{0}/{1}' />", "")]
    [InlineData(
        "<button event='showSeting' />",
        "no page declares the event key \"showSeting\", did you mean \"showSetting\"?"
    )]
    [InlineData("<label bind='user.gld' />", "no page declares the data key \"gld\", did you mean \"gold\"?")]
    [InlineData(
        "<box selected='/usr.gold == #index' />",
        "no page declares the data key \"usr\", did you mean \"user\"?"
    )]
    [InlineData("<box refresh='comon' />", "no page declares the refresh key \"comon\", did you mean \"common\"?")]
    [InlineData("<label text='BTN_OKK' />", "content/texts has no text \"BTN_OKK\", did you mean \"BTN_OK\"?")]
    [InlineData("<buton />", "there is no widget \"buton\", did you mean \"button\"?")]
    [InlineData("<button evnt='showSetting' />", "<button> has no \"evnt\", did you mean \"event\"?")]
    [InlineData("<dialog><box slot='action' /></dialog>", "<dialog> has no slot \"action\"")]
    [InlineData("<box style='wdth: 3px' />", "there is no property \"wdth\", did you mean \"width\"?")]
    [InlineData("<box show='user = 3' />", "\"user = 3\" is no condition")]
    [InlineData("<icon src='Interface/nothing' />", "there is no Texture \"icons/Interface/nothing\"")]
    public void AnErrorNamesItsFileItsLineAndTheNearestWord(string widget, string error)
    {
        var declared = new DeclaredKeys();
        // The key ends at the last dash, and the rest is its description: "task-new-新任务" declares
        // "task-new", dash included. "attr" alone is enough for the template's "attr.13".
        declared.Add("eventKey", "showSetting-通用 设置");
        declared.Add("refreshKey", "common-Common组件");
        foreach (var entry in new[] { "user.gold-用户.金币", "task-new-新任务", "attr-属性" })
            declared.Add("MainPage", entry);

        // The widget stands on the third line of this template, after the screen and the row,
        // which is why the expected message begins with ":3:".
        var found = new BindingCheck(declared, ["BTN_OK"]).FindErrors(
            "templates/Test.xml",
            $"<screen>\n<row>\n{widget}\n</row>\n</screen>"
        );
        // Single also fails when one mistake is reported twice, and StartsWith leaves the end of
        // the message free.
        if (error == "")
            Assert.Empty(found);
        else
            Assert.StartsWith($"templates/Test.xml:3: {error}", Assert.Single(found).Message);
    }

    [Fact]
    public void AHandlerThatNoControlRaisesIsFound()
    {
        var page = new BasePage();
        // The template below raises "open" by its button, "open Close" by its dialog and "row Del"
        // by the button with raise. The other three handlers stay unreached.
        page.OnClick("open", () => { });
        page.OnEvent("open", UIEvent.Close, () => { });
        page.OnEvent("open", UIEvent.Confirm, () => { });
        page.OnEvent("row", UIEvent.Del, (int _) => { });
        page.OnChange("row", (string _) => { });
        page.OnClick("forgotten", () => { });
        var screen = Templates.Read(
            "Test.xml",
            """
            <screen>
              <button event="open" />
              <dialog show="isOpen" event="open"><list bind="rows"><item><button event="row" raise="Del" /></item></list></dialog>
            </screen>
            """
        );
        page.BindNode(screen.Get<NodeHelper>()!);

        // The unreached handlers come in the order in which they were registered.
        Assert.Equal(["open Confirm", "row change", "forgotten click"], HandlerCheck.Unreached(page));
        (string, string)[] excuses =
        [
            ("open Confirm", "the guide raises it"),
            ("row", "for a later screen"),
            ("forgotten", "phones only"),
        ];
        // An excuse names one event, as "open Confirm" does, or a bare key: "row" covers "row
        // change".
        HandlerCheck.ExpectEveryHandlerHasAControl(page, excuses);
        // Without its first excuse, "open Confirm" is unexplained and the check throws.
        Assert.ThrowsAny<Exception>(() => HandlerCheck.ExpectEveryHandlerHasAControl(page, excuses[1..]));
        // The dialog does raise "open Close", so an excuse for it is out of date and fails as
        // well.
        Assert.ThrowsAny<Exception>(() =>
            HandlerCheck.ExpectEveryHandlerHasAControl(page, [.. excuses, ("open Close", "stale")])
        );
    }
}
