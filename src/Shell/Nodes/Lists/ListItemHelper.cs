namespace Kiv;

using Hexmarch;

/// <summary>A row of a <see cref="ListHelper"/> that can be selected.</summary>
public class ListItemHelper : RowHelper
{
    public SelectKey selectKey = SelectKey.None;

    /// <summary>The same object instance is not bound twice.</summary>
    public bool isCache;

    /// <summary>Told whether the row is selected.</summary>
    public List<NodeHelper> selectList = [];

    public override void SetData(Json json)
    {
        if (isCache && ReferenceEquals(json, data))
            return;
        base.SetData(json);
        if (!selectKey.IsEmpty())
            SetSelect(Pick(selectKey).Flag);
    }

    public void SetSelect(bool selected) => PassFlag(selectList, selected);
}
