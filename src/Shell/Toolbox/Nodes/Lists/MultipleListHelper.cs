namespace Kiv;

using Hexmarch;

/// <summary>Binds fixed rows: to the elements of an array by position, or to the members of an object by each row's key.</summary>
public class MultipleListHelper : NodeHelper
{
    public List<NodeHelper> list = [];
    public BindDataType dataType = BindDataType.List;

    public override BindDataType bindDataType => dataType;

    public override void BindList(Json array)
    {
        for (var i = 0; i < list.Count; i++)
            BindRow(list[i], i, array[i]);
    }

    public override void BindData(Json obj)
    {
        foreach (var row in list)
            BindRow(row, row.index, obj[row.key]);
    }

    private void BindRow(NodeHelper row, int position, Json element)
    {
        BindEvent(row);
        row.SetData(element.Exists);
        BindItem(row, position, element.Exists ? element : Json.Object());
    }
}
