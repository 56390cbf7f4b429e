namespace Hexmarch.Engine.Canvases;

public sealed class Button : Control, IPointerClick
{
    public Signal clicked = new();

    /// <summary>Escape presses it, unless it is covered or another such button lies above it.</summary>
    public bool answersEscape;

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable)
            clicked.Raise();
    }
}
