namespace Hexmarch.Engine.Documents;

public partial class Element
{
    /// <summary>
    /// A page or a dialog. The second click of the double click that opens it presses nothing in it, and of the one that
    /// closes it nothing below.
    /// </summary>
    public bool IsPage { get; set; }

    /// <summary>Escape clicks it, unless it is covered or another such element lies above it.</summary>
    public bool AnswersEscape { get; set; }

    /// <summary>The same for Enter. Not for a button that destroys or spends something.</summary>
    public bool AnswersEnter { get; set; }

    /// <summary>Whether a press gives it the keyboard focus, as for text fields.</summary>
    public bool TakesFocus { get; set; }

    /// <summary>
    /// All further events of this pointer come here, wherever it goes, until it is released. No click follows.
    /// </summary>
    public void CapturePointer(int pointer) => Panel?.Capture(pointer, this);

    public bool HasPointer(int pointer) => Panel?.Holds(pointer, this) == true;

    public void ReleasePointer(int pointer)
    {
        if (HasPointer(pointer))
            Panel!.Capture(pointer, null);
    }

    public bool HasFocus => Panel.Focus == this;

    public void TakeFocus()
    {
        if (HasFocus || Panel is null)
            return;
        Panel.Focus?.Unfocus();
        Panel.Focus = this;
        SetState(ElementState.Focus, true);
        Send(new Focused());
    }

    public void Unfocus()
    {
        if (!HasFocus)
            return;
        Panel.Focus = null;
        SetState(ElementState.Focus, false);
        Send(new Unfocused());
    }
}
