namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows an object while the comparison holds, at once or with the node's animation.</summary>
public class ShowHelper : CompareHelper
{
    /// <summary>The node's own object when it is not set.</summary>
    public SceneObject? showItem;
    public SceneObject? hideItem;

    /// <summary>Switches objects instead of playing the node's animation.</summary>
    public bool simple = true;

    /// <summary>Shows or hides again although nothing has changed.</summary>
    public bool not;

    /// <summary>Bound when the node appears.</summary>
    public List<NodeHelper> showList = [];

    /// <summary>Bound when the node disappears.</summary>
    public List<NodeHelper> hideList = [];

    /// <summary>Told whether the node is shown.</summary>
    public List<NodeHelper> list = [];
    public AdaptiveSize? adaptiveSize;

    // Both are false at first, so that the first verdict always acts.
    public bool isShow { get; private set; }
    public bool isHide { get; private set; }

    public override void Show()
    {
        SetChildData(data);
        if (!isShow || not)
            Switch(shown: true);
    }

    public override void Hide()
    {
        if (!isHide || not)
            Switch(shown: false);
    }

    private void Switch(bool shown)
    {
        if (simple)
        {
            (showItem ?? SceneObject).Active = shown;
            hideItem?.Active = !shown;
        }
        else
        {
            Animate(shown);
        }

        SetChildData(data, shown ? showList : hideList);
        PassFlag(list, shown);
        adaptiveSize?.Refresh();
        isShow = shown;
        isHide = !shown;
    }

    private void Animate(bool shown)
    {
        if (shown && isHide)
            SceneObject.Active = true;
        if (shown)
            OwnAnimation?.Forward();
        else
            OwnAnimation?.Backward();
    }
}
