namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Raises Down, Move and Up for a press on the node, while its flag allows it.</summary>
public class ActionHelper : MagnetHelper, IPointerDown, IPointerUp, IDrag;

/// <summary>Raises Down, Move and Up when other code passes a press on to it.</summary>
public class MagnetHelper : AllowedHelper
{
    public override IEnumerable<NodeAction> Actions => [UIEvent.Down, UIEvent.Move, UIEvent.Up];

    public void OnPointerDown(PointerInfo pointer) => Raise(UIEvent.Down);

    public void OnPointerUp(PointerInfo pointer) => Raise(UIEvent.Up);

    public void OnDrag(PointerInfo pointer) => Raise(UIEvent.Move);

    private void Raise(UIEvent step)
    {
        if (allow)
            Emit(step);
    }
}
