namespace project.game.page;

using Hexmarch;
using Kiv;

/// <summary>The page of the scene "Sample". No program has it compiled in: it comes as a script.</summary>
public sealed class SamplePage : NodePage
{
    private readonly BasePage _page;
    private readonly Json _state = Json.Object();

    public SamplePage(BasePage page)
    {
        _page = page;
        page.RegisterRootPage(this, _state);
    }

    public void OnInit() => _page.Receive(SystemMessage.Error, (string text) => _state["heard"] = text);

    public void OnDestroy() { }
}
