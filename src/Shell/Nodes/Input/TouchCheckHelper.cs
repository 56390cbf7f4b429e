namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows an item while the pointer is over the node, and raises Enter and Exit.</summary>
public class TouchCheckHelper : NodeHelper, IPointerEnter, IPointerLeave
{
    public SoundClip? clip;
    public SoundType soundType;
    public TouchItemHelper? touchItemHelper;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Enter, UIEvent.Exit];

    /// <summary>False ends the hovering.</summary>
    public override void BindData(bool value)
    {
        if (value)
            return;
        touchItemHelper?.Hide();
        Emit(UIEvent.Exit);
    }

    public void OnPointerEnter(PointerInfo pointer)
    {
        touchItemHelper?.ShowFor(this);
        Emit(UIEvent.Enter);
        PlaySound(soundType, clip);
    }

    public void OnPointerLeave(PointerInfo pointer)
    {
        BindData(false);
        PlaySound(soundType, clip);
    }
}
