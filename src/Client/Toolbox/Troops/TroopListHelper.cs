namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A list of troops, filled up to its <c>total</c> with free and locked slots.</summary>
public class TroopListHelper : ListHelper
{
    private readonly TroopSlots _slots = new();

    /// <summary>It has not been laid out yet.</summary>
    public bool first = true;

    /// <summary>The template of a free slot.</summary>
    public SceneObject? add;

    /// <summary>The template of a locked one.</summary>
    public SceneObject? error;

    /// <summary>How many slots are unlocked.</summary>
    public SelectKey numKey = SelectKey.None;

    public override void BindList(Json array)
    {
        _slots.Show(array.Count, Pick(numKey).Int, total, content!, item!, add, error);
        for (var i = 0; i < _slots.Shown.Count; i++)
            ItemHandle(i < array.Count ? i : -1, _slots.Shown[i], ElementAt(array, i));
        if (first && isGrid)
            GridCompute();
        else if (first && content!.Get<LineGroup>() is not null)
            Compute();
        first = false;
    }
}
