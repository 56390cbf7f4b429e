namespace Game.Scripts.Helper;

using Hexmarch.Engine;
using Kiv;

/// <summary>The slots of a troop list: the troops, then the free slots up to those unlocked, then the locked ones.</summary>
internal sealed class TroopSlots
{
    private readonly CopyPool _free = new();
    private readonly CopyPool _locked = new();

    public CopyPool Troops { get; } = new();

    /// <summary>The slots that are shown, in their order.</summary>
    public List<SceneObject> Shown { get; } = [];

    /// <param name="unlocked">0 for as many as there are troops</param>
    public void Show(
        int troops,
        int unlocked,
        int total,
        SceneObject parent,
        SceneObject item,
        SceneObject? add,
        SceneObject? error
    )
    {
        if (unlocked == 0)
            unlocked = troops;
        Shown.Clear();
        Append(Troops, troops, item, parent);
        Append(_free, unlocked - troops, add, parent);
        Append(_locked, total - unlocked, error, parent);
    }

    private void Append(CopyPool pool, int count, SceneObject? template, SceneObject parent)
    {
        if (template is null)
            return;
        pool.Show(count, template, parent);
        for (var i = 0; i < count; i++)
        {
            pool[i].Index = Shown.Count;
            Shown.Add(pool[i]);
        }
    }
}
