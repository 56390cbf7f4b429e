namespace Kiv;

using Hexmarch.Engine;

/// <summary>A zone beside a drag list, in the list's coordinates, with a look for when something is held over it.</summary>
public class DragExitHelper : NodeHelper
{
    public int x;
    public int y;
    public int width;
    public int height;
    public SceneObject? select;
    public SceneObject? unSelect;

    public void Select() => Mark(true);

    public void UnSelect() => Mark(false);

    private void Mark(bool selected)
    {
        select?.Active = selected;
        unSelect?.Active = !selected;
    }
}
