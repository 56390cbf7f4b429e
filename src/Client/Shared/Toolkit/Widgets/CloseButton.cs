namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>The round button with a cross in the top right corner of its parent. Escape presses it.</summary>
public sealed class CloseButton : Button
{
    public CloseButton()
    {
        AddClass("btn-close");
        AnswersEscape = true;
        this.Append("btn-close-icon").IgnorePointer();
    }
}
