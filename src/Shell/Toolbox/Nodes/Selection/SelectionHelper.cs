namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Keeps which options are selected, one or several, and reports a new selection.</summary>
public abstract class SelectionHelper : NodeHelper
{
    /// <summary>The selected positions. With several, this is the page's own array.</summary>
    public Json actionList { get; protected set; } = Json.List();

    public override IEnumerable<NodeAction> Actions => [NodeAction.Change];

    protected abstract bool SelectsOne { get; }

    public void ChangeSelect(int position, bool selected)
    {
        if (SelectsOne)
        {
            if (selected)
                Change(position);
            return;
        }
        if (selected)
            actionList.Add(position);
        else
            actionList.RemoveAt(actionList.ToList().FindLastIndex(entry => entry.Int == position));
        Change(actionList);
    }

    protected void MarkSelected(IReadOnlyList<NodeHelper> options)
    {
        foreach (var entry in actionList)
            options.ElementAtOrDefault(entry.Int)?.SetData(true);
    }
}

/// <summary>A selection among the node's children.</summary>
public class SelectChildHelper : SelectionHelper
{
    /// <summary><c>Int</c> for one selected child, <c>List</c> for several.</summary>
    public BindDataType dataType = BindDataType.Int;

    public override BindDataType bindDataType => dataType;

    protected override bool SelectsOne => dataType == BindDataType.Int;

    public override void BindData(int value) =>
        BindList(value >= 0 && value < child.Count ? Json.List().Add(value) : Json.List());

    public override void BindList(Json array)
    {
        actionList = array;
        BindChild();
    }

    public void BindChild()
    {
        for (var i = 0; i < child.Count; i++)
        {
            child[i].SetIndex(i);
            child[i].SetData(false);
        }
        MarkSelected(child);
    }
}

/// <summary>A selection among switches, of which there is one for each element of the bound array.</summary>
public class SelectListHelper : SelectionHelper
{
    public SceneObject? item;

    /// <summary>Only one is selected.</summary>
    public bool simple;
    public SelectKey selectKey = SelectKey.None;

    public List<SwitchHelper> list { get; } = [];

    public override BindDataType bindDataType => BindDataType.List;

    protected override bool SelectsOne => simple;

    public override void BindList(Json array)
    {
        while (list.Count > array.Count)
        {
            list[^1].SceneObject.Destroy();
            list.RemoveAt(list.Count - 1);
        }
        while (list.Count < array.Count)
        {
            var option = ModelTools.Create(item!, SceneObject);
            option.Active = true;
            list.Add(option.Get<SwitchHelper>()!);
            list[^1].SetIndex(list.Count - 1);
        }

        actionList = Json.List();
        if (selectKey.IsEmpty())
            return;
        var selection = Pick(selectKey);
        if (simple)
            actionList.Add(selection.Int);
        else if (selection.IsList)
            actionList = selection;
        MarkSelected(list);
    }
}
