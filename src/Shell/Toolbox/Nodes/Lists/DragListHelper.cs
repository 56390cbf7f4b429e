namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Shows an array as slots that the player reorders by dragging. A moved slot reports its old position as a change, under
/// its new position as index.
/// </summary>
public class DragListHelper : NodeHelper
{
    private int _itemNum;
    private Vector2 _room;

    /// <summary>Where the dragged slot stood when the drag began.</summary>
    private int _startIndex = -1;
    private bool _isOut;

    public bool vertical;
    public bool horizontal;

    /// <summary>The dragged slot follows the pointer freely; dropping it beside the list cancels the move.</summary>
    public bool allowOut;
    public bool allowDrag;
    public SceneObject? item;

    /// <summary>The template of a placeholder.</summary>
    public SceneObject? empty;
    public EaseType easeType;

    /// <summary>Seconds that a slot takes to slide to its new place.</summary>
    public float time;
    public int space;

    /// <summary>A fixed number of slots, filled up with placeholders; 0 for one slot an element.</summary>
    public int num;

    /// <summary>The list's length follows its slots.</summary>
    public bool isAuto;

    /// <summary>The slots share the available length.</summary>
    public bool isFull;
    public RectNode? rectTransform;
    public DragExitHelper? exit;

    public List<DragItemHelper> list { get; } = [];
    public DragItemHelper? currentItem { get; protected set; }

    /// <summary>The slots have changed since the last layout.</summary>
    public bool isChange { get; protected set; }

    // The bounds of a dragged slot's centre, in pixels from the list's position.
    public float top { get; private set; }
    public float bottom { get; private set; }
    public float left { get; private set; }
    public float right { get; private set; }

    public override BindDataType bindDataType => BindDataType.List;

    protected bool IsDragging => _startIndex >= 0;

    private RectNode Frame => rectTransform ?? OwnRect;

    public override void BindList(Json array)
    {
        // The slots are out of order while one is held. The page binds again when it hears of the drop.
        if (IsDragging)
            return;
        isChange |= list.Count == 0 || array.Count != _itemNum;
        for (var i = 0; i < array.Count; i++)
        {
            if (i >= _itemNum)
                AddSlot(item!, i);
            ItemHandle(i, list[i].SceneObject, ElementAt(array, i));
        }
        if (array.Count < _itemNum)
            RemoveSlotsFrom(array.Count);
        _itemNum = array.Count;
        if (num > 0)
            FillWithPlaceholders();
        if (!isChange || !SceneObject.Active)
            return;

        Refresh();
        var movable = num > 0 ? Math.Min(_itemNum, num) : list.Count;
        if (list.Count > 0)
            allowDrag = movable > 0;
        if (movable > 0)
            SetBounds(num > 0 ? movable : null);
    }

    public void ItemHandle(int position, SceneObject slot, Json element) =>
        BindItem(Of<DragItemHelper>(slot)!, position, element);

    public void RefreshWidthHeight(float width, float height)
    {
        _room = new(width, height);
        Refresh();
    }

    /// <summary>Sends the slots to their places: one block in the middle of the list, the first at the bottom or the left.</summary>
    public void Refresh()
    {
        if (isFull)
            ShareLength();
        var length = list.Sum(slot => Along(slot.Size)) + space * (list.Count - 1);
        var start = -length / 2;
        for (var i = 0; i < list.Count; i++)
        {
            var slotLength = Along(list[i].Size);
            var centre = start + slotLength / 2;
            list[i].OnChange(vertical ? 0 : centre, vertical ? centre : 0);
            list[i].SetIndex(i);
            start += slotLength + space;
        }
        if (isAuto)
            SetLength(Frame, Math.Max(0, length));
        isChange = false;
    }

    public void StartDrag(int position)
    {
        _isOut = false;
        _startIndex = position;
        currentItem = list[position];
    }

    /// <summary>The dragged slot, which has this index, is now at this place of the list.</summary>
    public void Check(int x, int y, int position)
    {
        var isOut = Out(x, y);
        if (isOut != _isOut)
        {
            _isOut = isOut;
            if (isOut)
                Remove(currentItem!);
            else
                Insert(currentItem!, _startIndex);
            Refresh();
            return;
        }
        var target = list.FindIndex(slot => slot.index != position && slot.allowDrag && In(slot, x, y));
        if (isOut || target < 0)
            return;
        Remove(currentItem!);
        Insert(currentItem!, target);
        Refresh();
    }

    public void EndDrag()
    {
        var from = _startIndex;
        _startIndex = -1;
        if (_isOut)
            Insert(currentItem!, from);
        _isOut = false;
        Refresh();
        exit?.SceneObject.Active = false;
        if (currentItem!.index != from)
            currentItem.Change(from);
    }

    public virtual void Insert(DragItemHelper slot, int position) => list.Insert(Math.Min(position, list.Count), slot);

    public virtual void Remove(DragItemHelper slot) => list.Remove(slot);

    public bool Out(int x, int y) => vertical ? Math.Abs(x) > Frame.Width : Math.Abs(y) > Frame.Height;

    public bool In(DragItemHelper slot, int x, int y) =>
        Math.Abs(Along(new Vector2(x, y) - slot.Target)) < Along(slot.Size) / 2;

    // Whether a place is beyond the bounds of a dragged slot.
    public bool OutTop(float place) => place > top;

    public bool OutBottom(float place) => place < bottom;

    public bool OutRight(float place) => place > right;

    public bool OutLeft(float place) => place < left;

    /// <summary>Whether the point lies in the exit zone.</summary>
    public bool Exit(int x, int y) =>
        exit is not null && Math.Abs(x - exit.x) < exit.width / 2 && Math.Abs(y - exit.y) < exit.height / 2;

    /// <summary>Lets slots be dragged over the first so many places, or over the whole list.</summary>
    protected void SetBounds(int? places)
    {
        currentItem = list[0];
        var slotLength = Along(currentItem.Size);
        var low = -(Along(Frame.Size) - slotLength) * SystemInput.scale / 2;
        var high = places is { } count ? low + (slotLength + space) * (count - 1) * SystemInput.scale : -low;
        if (vertical)
            (bottom, top) = (low, high);
        else
            (left, right) = (low, high);
    }

    private float Along(Vector2 vector) => vertical ? vector.Y : vector.X;

    private void SetLength(RectNode rect, float length)
    {
        if (vertical)
            rect.Height = length;
        else
            rect.Width = length;
    }

    private void ShareLength()
    {
        var places = Math.Max(1, num > 0 ? num : list.Count);
        foreach (var slot in list)
            SetLength(slot.SceneObject.GetOrAdd<RectNode>(), (Along(_room) - space * (places - 1)) / places);
    }

    private SceneObject AddSlot(SceneObject template, int position)
    {
        var copy = ModelTools.Create(template, SceneObject);
        var slot =
            copy.Get<DragItemHelper>()
            ?? throw new InvalidOperationException($"the slot \"{copy.Name}\" has no DragItemHelper");
        slot.OnInit(this);
        copy.Index = position;
        list.Insert(position, slot);
        isChange = true;
        return copy;
    }

    private void RemoveSlotsFrom(int position)
    {
        for (var i = list.Count - 1; i >= position; i--)
        {
            list[i].SceneObject.Destroy();
            list.RemoveAt(i);
        }
    }

    private void FillWithPlaceholders()
    {
        RemoveSlotsFrom(num);
        _itemNum = Math.Min(_itemNum, num);
        while (list.Count < num)
            ItemHandle(-1, AddSlot(empty!, list.Count), Json.Object());
    }
}
