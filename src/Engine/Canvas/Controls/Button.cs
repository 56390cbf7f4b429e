namespace Hexmarch.Engine.Canvases;

public sealed class Button : Control, IPointerClick
{
    public Signal clicked = new();

    /// <summary>Escape presses it, unless it is covered or another such button lies above it.</summary>
    public bool answersEscape;

    /// <summary>The same for Enter. Not for a button that destroys or spends something.</summary>
    public bool answersEnter;

    internal bool Answers(Key key) =>
        key switch
        {
            Key.Escape => answersEscape,
            Key.Enter => answersEnter,
            _ => false,
        };

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable)
            clicked.Raise();
    }
}
