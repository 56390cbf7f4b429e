/*
 * Builds a row of a back button, which runs the given action and also answers Escape, and a title
 * label, both exposed for the page to adjust.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>The back button and the title of a page.</summary>
public sealed class PageHeader : Element
{
    public PageHeader(string title, Action? onBack)
    {
        AddClass("page-header");
        BackBtn = this.Append(new Button("", onBack) { AnswersEscape = true }, "page-back-btn");
        BackBtn.Append("page-back-icon");
        Title = this.Append(new GameLabel(title), "page-back-title game-label-title");
    }

    public Button BackBtn { get; }
    public GameLabel Title { get; }
}
