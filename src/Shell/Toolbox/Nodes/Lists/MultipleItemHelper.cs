namespace Kiv;

/// <summary>A fixed row, which shows whether it has an element.</summary>
public class MultipleItemHelper : RowHelper
{
    /// <summary>Shown while there is an element.</summary>
    public NodeHelper? show;

    /// <summary>Shown while there is none.</summary>
    public NodeHelper? hide;

    /// <summary>Without those two, the row stays visible when it has no element.</summary>
    public bool fix;

    public override void Init()
    {
        if (show is not null && hide is not null)
            child.AddRange([show, hide]);
        base.Init();
    }

    public override void BindData(bool value)
    {
        if (show is not null && hide is not null)
        {
            show.SceneObject.Active = value;
            hide.SceneObject.Active = !value;
        }
        else if (!fix)
        {
            SceneObject.Active = value;
        }
    }
}
