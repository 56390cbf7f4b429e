namespace project.game.component;

using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>The items that the player holds, each in its slot. They are dragged onto the map and sold in the shop.</summary>
public sealed class ItemSlots : HudPart
{
    /// <summary>HELD is set in a slot that is not empty.</summary>
    [StateKey]
    private const string SELECT_ITEM_LIST = "selectItemList",
        HELD = "held";

    public ItemSlots(HandleComponent hud)
        : base(hud) => PlayerRequest.OnChangeItem(WhileAlive<Json>(Show));

    public Json this[int slot] => State[SELECT_ITEM_LIST][slot];

    protected internal override void OnMatchReady() => Read();

    protected internal override void OnCaughtUp() => Read();

    public void Read() => PlayerRequest.GetItemList(Show);

    /// <summary>
    /// Shows the slot empty at once: the match takes a second use or sale of it for a broken command. False when it is
    /// empty already.
    /// </summary>
    public bool Take(int slot)
    {
        if (!this[slot][HELD].Flag)
            return false;
        this[slot][HELD] = false;
        Page.RefreshUI();
        return true;
    }

    /// <summary>Marks the slots that hold something, and tells each how many hold the same.</summary>
    public static Json CountCopies(Json slots)
    {
        foreach (var slot in slots)
        {
            var id = slot[ItemInfo.Id].Int;
            slot[HELD] = id != 0;
            if (id != 0)
                slot[ItemInfo.Number] = slots.Count(other => other[ItemInfo.Id].Int == id);
        }
        return slots;
    }

    private void Show(Json slots) => Set(SELECT_ITEM_LIST, CountCopies(slots));
}
