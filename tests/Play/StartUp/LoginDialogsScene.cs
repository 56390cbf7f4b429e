namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>The login scene's view, with its change log and its entry of a code.</summary>
public sealed class LoginDialogsScene : ViewScene
{
    private readonly List<string> _codes = [];

    private static LoginView View => ViewRoot.Get<LoginView>()!;

    protected override DocumentTemplate DefaultView => Resources.Load<DocumentTemplate>("LoginView")!;

    protected override void Build()
    {
        base.Build();
        CacheTools.SetVal(ChangelogDialog.ViewedPrefsKey, "0.9.0", player: false);
        Root.Style.BackgroundColor = new Colour(0.64f, 0.76f, 0.66f);
        Root.Style.AlignItems = Align.Start;
        Root.Append(new ActionButton("news")).OnClick(View.ShowLatestChangelog);
        Root.Append(new ActionButton("versions")).OnClick(View.ShowChangelog);
        Root.Append(new ActionButton("code")).OnClick(() => View.ShowLoginCode(_codes.Add));
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void TheNewestNotesAreShownOnceAndLeadToTheList(string language)
    {
        Open(language);
        Click("news");
        Look("news");
        Assert.Contains($"v{GameCenter.GetVersion()}", ShownTexts());
        Assert.Contains(ShownTexts(), text => text.StartsWith("1. ", StringComparison.Ordinal));
        Click("BTN_HISTORY");
        Look("versions");
        Click(AllShown("changelog-item")[0]);
        Saying("DIALOG_CHANGELOG_DETAIL");
        Assert.Empty(AllShown("dialog-actions"));
        Click(Shown("btn-close"));
        Assert.Single(AllShown("dialog-panel"));
        ClickBeside();
        Settle();

        Click("news");
        Assert.Empty(AllShown("dialog-panel"));
    }

    [Fact]
    public void ClosingTheNewestNotesClosesTheWholeDialog()
    {
        Open(Chinese);
        Click("news");
        ClickBeside();
        Settle();
        Assert.Empty(AllShown("dialog-overlay"));
        Click("versions");
        Settle();
        Assert.Equal(1, Shown("dialog-panel").Computed.Opacity);
    }

    [Theory]
    [InlineData(Chinese)]
    [InlineData(English)]
    public void TheLastSignHandsThePlayerCodeOverOnceAlsoWhenMoreArrive(string language)
    {
        Open(language);
        Click("code");
        Settle();
        Type("k7-Qm2");
        Look("code");
        Saying("请输入6位登陆码");
        Assert.Equal(["K", "7", "Q", "M", "2"], ShownTexts(Shown("code-input-cells")));
        Assert.Equal(AllShown("code-input-cell")[5], Shown("code-input-cell--active"));
        Click("登陆码登陆");
        Assert.Empty(AllShown("code-input-cell--active"));
        Click(Shown("code-input-cells"));
        Type("XWD9T1");
        Press(Key.Backspace);
        Type("FA");
        Settle();

        Click("code");
        Settle();
        Type(" K7QM-2XWD-9TFA, Ada");
        Settle();

        Click("code");
        Settle();
        Type("K7QM2XWD9TF");
        ClickBeside();
        Type("A");
        Assert.Equal(["K7QM2XWD9TFA", "K7QM2XWD9TFA"], _codes);
    }
}
