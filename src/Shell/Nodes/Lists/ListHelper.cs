namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows an array as rows: copies of a template that are made once for each position and then reused.</summary>
public partial class ListHelper : NodeHelper, IDragEnd
{
    private int _lastTotal;

    /// <summary>The template of a row.</summary>
    public SceneObject? item;

    /// <summary>The parent of the rows; the list's own object when it is not set.</summary>
    public SceneObject? content;

    /// <summary>Shown while there is no row.</summary>
    public SceneObject? empty;

    /// <summary>Shown while there is a row.</summary>
    public SceneObject? detail;

    /// <summary>Stands after the rows and is bound to the list's whole object: a tile for adding an entry.</summary>
    public NodeHelper? last;
    public SelectKey selectIndexKey = SelectKey.None;

    /// <summary>Only elements in which this is true are shown.</summary>
    public SelectKey filterKey = SelectKey.None;

    /// <summary>Pulling the list beyond an end raises <see cref="UIEvent.PullUp"/> or <see cref="UIEvent.PullDown"/>.</summary>
    public bool refresh;

    /// <summary>Rows are <see cref="ListItemHelper"/>s with a selection mark.</summary>
    public bool isSelect;

    /// <summary>The content is hidden while there is no row.</summary>
    public bool isHide;

    /// <summary>The rows are laid out again only when their number has changed.</summary>
    public bool isCache;

    /// <summary>Every row gets the list's own index instead of its position.</summary>
    public bool isKey;

    /// <summary>The rows shown by the last binding.</summary>
    public int total;

    /// <summary>All rows made so far, in order.</summary>
    public List<SceneObject> list { get; } = [];
    public int selectIndex { get; private set; } = -1;

    public override BindDataType bindDataType => BindDataType.List;
    public override IEnumerable<NodeAction> Actions => refresh ? [UIEvent.PullUp, UIEvent.PullDown] : [];

    public override void Init()
    {
        base.Init();
        content ??= SceneObject;
        InitLayout();
    }

    public override void SetData(Json json)
    {
        if (!selectIndexKey.IsEmpty())
            selectIndex = Pick(selectIndexKey, json).Int;
        base.SetData(json);
    }

    public override void BindList(Json array)
    {
        total = 0;
        for (var i = 0; i < array.Count; i++)
            BindRow(i, ElementAt(array, i));
        for (var i = array.Count; i < list.Count; i++)
            list[i].Active = false;
        if (last is not null)
        {
            // Behind every row: those that are filtered out keep their places among the children.
            last.SceneObject.Index = int.MaxValue;
            BindItem(last, last.index, data);
            total++;
        }
        empty?.Active = total == 0;
        detail?.Active = total > 0;
        if (isHide)
            content!.Active = total > 0;
        if (!isCache || total != _lastTotal)
            Refresh();
        _lastTotal = total;
    }

    public void ItemHandle(int position, SceneObject row, Json element)
    {
        var node = isSelect ? Of<ListItemHelper>(row) : Of<NodeHelper>(row);
        if (node is null)
            throw new InvalidOperationException($"the row \"{row.Name}\" carries no node helper");
        BindItem(node, isKey ? index : position, allData ? data : element);
        if (isSelect)
            row.Get<ListItemHelper>()?.SetSelect(position == selectIndex);
    }

    public void OnDragEnd(PointerInfo pointer)
    {
        if (!refresh || (SceneObject.Get<ScrollArea>() ?? SceneObject.Parent?.Get<ScrollArea>()) is not { } area)
            return;
        if (PullHelper.PullOf(area, horizontal) is { } pull)
            Emit(pull);
    }

    private void BindRow(int position, Json element)
    {
        if (position == list.Count)
            list.Add(ModelTools.Create(item!, content));
        var isShown = filterKey.IsEmpty() || filterKey.Get(element).Flag;
        list[position].Active = isShown;
        if (isShown)
            total++;
        ItemHandle(position, list[position], element);
    }
}
