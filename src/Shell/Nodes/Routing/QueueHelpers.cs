namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

// The page appends entries to an array; these helpers show them and empty the array.

/// <summary>A feed of the newest entries: a new one takes the place of the oldest.</summary>
public class EventManageHelper : NodeHelper
{
    private readonly Queue<NodeHelper> _entries = [];

    /// <summary>The most entries that are shown.</summary>
    public int max = 1;
    public SceneObject? item;

    public override BindDataType bindDataType => BindDataType.List;

    public override void BindList(Json array)
    {
        for (var i = 0; i < array.Count; i++)
        {
            var entry =
                _entries.Count < max ? Of<NodeHelper>(ModelTools.Create(item!, SceneObject))! : _entries.Dequeue();
            _entries.Enqueue(entry);
            BindItem(entry, entry.index, ElementAt(array, i));
            entry.SceneObject.Index = int.MaxValue;
        }
        array.Clear();
    }
}

/// <summary>Shows each entry in a pooled item, which returns itself when it has played.</summary>
public class ChangeManageHelper : NodeHelper
{
    private readonly Queue<ChangeItemHelper> _free = [];

    public SceneObject? item;

    public override BindDataType bindDataType => BindDataType.List;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End];

    public override void BindList(Json array)
    {
        // No batch, no end: a page that refreshes on the event would never come to rest.
        if (array.Count == 0)
            return;
        for (var i = 0; i < array.Count; i++)
        {
            var entry =
                _free.Count > 0 ? _free.Dequeue() : ModelTools.Create(item!, SceneObject).Get<ChangeItemHelper>()!;
            entry.SetParent(this);
            BindItem(Of<ChangeItemHelper>(entry.SceneObject)!, entry.index, ElementAt(array, i));
        }
        array.Clear();
        Emit(UIEvent.End);
    }

    public void Recovery(ChangeItemHelper entry) => _free.Enqueue(entry);
}

public class ChangeItemHelper : NodeHelper
{
    private ChangeManageHelper? _parent;

    public void SetParent(ChangeManageHelper manager) => _parent = manager;

    /// <summary>The entry has played and may show another change.</summary>
    public void OnRecovery() => _parent?.Recovery(this);
}
