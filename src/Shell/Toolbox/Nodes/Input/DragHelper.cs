namespace Kiv;

using System.Numerics;

/// <summary>The node follows the pointer while its flag is on, and returns when it goes off.</summary>
public class DragHelper : AllowedHelper
{
    private Vector3 _home;

    public override IEnumerable<NodeAction> Actions => [UIEvent.Drag];

    public override void BindData(bool value)
    {
        var followed = allow;
        base.BindData(value);
        if (allow && !followed)
            _home = SceneObject.LocalPosition;
        if (allow)
            Refresh();
        else if (followed)
            SceneObject.LocalPosition = _home;
    }

    public void Refresh()
    {
        SceneObject.Position = new(SystemInput.cp, 0);
        Emit(UIEvent.Drag);
    }

    protected override void EachFrame()
    {
        if (allow)
            Refresh();
    }
}
