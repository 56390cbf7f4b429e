namespace Hexmarch.Engine.Canvases;

public sealed class Button : Control, IPointerClick
{
    public Signal clicked = new();

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsInteractable)
            clicked.Raise();
    }
}
