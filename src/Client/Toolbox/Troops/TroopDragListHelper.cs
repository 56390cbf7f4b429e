namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>Troops that can be dragged into another order, filled up to <c>num</c> with free and locked slots.</summary>
public class TroopDragListHelper : DragListHelper
{
    private readonly TroopSlots _slots = new();

    /// <summary>The troops, their order and the number of slots at the last layout.</summary>
    private string? _signature;

    /// <summary>The template of a free slot.</summary>
    public SceneObject? add;

    /// <summary>The template of a locked one.</summary>
    public SceneObject? error;

    /// <summary>How many slots are unlocked.</summary>
    public SelectKey numKey = SelectKey.None;
    public SelectKey idKey = SelectKey.None;
    public SelectKey indexKey = SelectKey.None;

    public override void BindList(Json array)
    {
        if (IsDragging)
            return;
        var unlocked = Pick(numKey).Int;
        var signature =
            string.Concat(array.Select(troop => $"{idKey.Get(troop).Text}-{indexKey.Get(troop).Text};")) + unlocked;
        isChange |= signature != _signature;
        _signature = signature;

        _slots.Show(array.Count, unlocked, num, SceneObject, item!, add, error);
        for (var i = 0; i < _slots.Shown.Count; i++)
            ItemHandle(i < array.Count ? i : -1, _slots.Shown[i], ElementAt(array, i));
        if (!isChange || !SceneObject.Active)
            return;

        list.Clear();
        list.AddRange(_slots.Shown.Select(slot => slot.Get<DragItemHelper>()!));
        list.ForEach(slot => slot.OnInit(this));
        Refresh();
        allowDrag = array.Count > 1;
        if (allowDrag)
            SetBounds(array.Count);
    }

    public override void Insert(DragItemHelper slot, int position)
    {
        base.Insert(slot, position);
        _slots.Troops.Move(slot.SceneObject, position);
    }
}
