namespace Game.Scripts.Helper;

using Hexmarch;
using Kiv;

/// <summary>Pages through an array of teaching pages by an index that the page keeps.</summary>
public class TeachListHelper : NodeHelper
{
    /// <summary>Shows the page.</summary>
    public NodeHelper? center;

    /// <summary>Told whether there is a next page.</summary>
    public NodeHelper? right;
    public NodeHelper? left;

    /// <summary>Told whether this is the last page.</summary>
    public NodeHelper? btn;
    public SelectKey indexKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.List;
    public override IEnumerable<NodeAction> Actions => [NodeAction.Change, UIEvent.Close];

    private int Position => Pick(indexKey).Int;

    public override void BindList(Json array)
    {
        var isLast = Position + 1 == array.Count;
        right?.SetData(!isLast);
        left?.SetData(Position != 0);
        btn?.SetData(isLast);
        if (center is not null)
            BindItem(center, center.index, ElementAt(array, Position));
    }

    public void Next() => Change(Position + 1);

    public void Prev() => Change(Position - 1);

    public void Close() => Emit(UIEvent.Close);
}
