namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Delivers a value to nodes elsewhere in the tree.</summary>
public abstract class DeliveringHelper : NodeHelper
{
    /// <summary>The type as which the value is delivered.</summary>
    public BindDataType dataType;
    public NodeHelper? helper;
    public List<NodeHelper> helpers = [];

    protected void Deliver(Json value, BindDataType type)
    {
        if (helper is not null)
            Deliver(helper, value, type);
        foreach (var node in helpers)
            Deliver(node, value, type);
    }

    private static void Deliver(NodeHelper node, Json value, BindDataType type)
    {
        switch (type)
        {
            case BindDataType.String:
                node.SetData(value.Text);
                break;
            case BindDataType.Float:
                node.SetData(value.Float);
                break;
            case BindDataType.Bool:
                node.SetData(value.Flag);
                break;
            case BindDataType.Int:
                node.SetData(value.Int);
                break;
            case BindDataType.List:
                node.SetData(value.IsList ? value : Json.List());
                break;
            case BindDataType.Object:
                node.SetData(value.IsObject ? value : Json.Object());
                break;
        }
    }
}

/// <summary>Delivers its own value.</summary>
public class DeepDataHelper : DeliveringHelper
{
    public override BindDataType bindDataType => dataType;

    /// <summary>With <c>allData</c> it delivers what it is given: the element of a list of plain numbers or texts.</summary>
    public override void SetData(Json json)
    {
        if (!allData)
            base.SetData(json);
        else if (dataType is BindDataType.Int or BindDataType.Float or BindDataType.String)
            Deliver(json, dataType);
    }

    public override void BindData(string value) => Deliver(value, BindDataType.String);

    public override void BindData(int value) => Deliver(value, BindDataType.Int);

    public override void BindData(float value) => Deliver(value, BindDataType.Float);

    public override void BindData(bool value) => Deliver(value, BindDataType.Bool);

    public override void BindData(Json obj) => Deliver(obj, BindDataType.Object);

    public override void BindList(Json array) => Deliver(array, BindDataType.List);
}

/// <summary>Delivers one element of its array.</summary>
public class DeepIndexHelper : DeliveringHelper
{
    /// <summary>Shown while there is no such element.</summary>
    public SceneObject? empty;

    /// <summary>Shown while there is one.</summary>
    public SceneObject? item;

    /// <summary>Where the position is read; without it the node's own index counts.</summary>
    public SelectKey indexKey = SelectKey.None;

    /// <summary>A fixed position, when it is 0 or more.</summary>
    public int customIndex = -1;

    public override BindDataType bindDataType => BindDataType.List;

    public override void BindList(Json array)
    {
        if (!indexKey.IsEmpty())
            index = Pick(indexKey).Int;
        var position = customIndex >= 0 ? customIndex : index;
        if (position < 0)
            return;
        var element = array[position];
        item?.Active = element.Exists;
        empty?.Active = !element.Exists;
        if (!element.Exists)
            return;
        if (dataType != BindDataType.None)
        {
            Deliver(element, dataType);
            return;
        }
        SetChildData(element);
        foreach (var node in helpers)
            node.SetData(element);
    }
}

/// <summary>Delivers the member of its object that the node's key names.</summary>
public class DeepKeyHelper : DeliveringHelper
{
    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(string value) => SetKey(value);

    public override void BindData(Json obj)
    {
        if (key == "")
            return;
        if (dataType == BindDataType.None)
            SetChildData(obj[key]);
        else
            Deliver(obj[key], dataType);
    }
}
