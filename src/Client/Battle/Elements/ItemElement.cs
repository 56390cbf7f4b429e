namespace Game.Elements;

using Game.Scripts.Panel;
using global::Core.Defines;
using Kiv;

/// <summary>Something that lies on the map until troops have worn it down.</summary>
public class ItemElement : DataElement
{
    /// <summary>Prefix of the plate's template name.</summary>
    public string panelKey = "";
    public ItemSkin ItemSkin = null!;

    public ItemState State { get; private set; } = null!;

    /// <summary>The plate while it is open.</summary>
    public ItemPanel? Panel { get; private set; }

    public override string GetKey() => State.Key;

    public override byte GetDataType() => DefineType.ItemByte;

    public override DefineData GetDefineData() => State.Source;

    public override IdentityData GetIdentityData() => State.Source;

    public override bool GetVisible(bool view, bool area, int level) => area && level < 2;

    public override bool GetPanelVisible(bool visible, bool view, bool area, int level) => visible && level == 0;

    public void InitData(ItemState state) => State = state;

    public void UpdateData(ItemState state)
    {
        State = state;
        Panel?.SetNum(state.Health);
    }

    public override void OnMessage(EventMessage message)
    {
        if (!show || message.Event is not (MessageEvent.Touch or MessageEvent.Destroy))
            return;
        ItemSkin.Touch();
        if (message.Event == MessageEvent.Touch)
            return;
        ItemSkin.PickUp();
        delayDestroy = true;
    }

    public override void ShowPanel()
    {
        Panel = OpenPanel<ItemPanel>($"{panelKey}Item");
        Panel?.SetName(State.Name);
        Panel?.SetNum(State.Health);
    }

    public override void HidePanel()
    {
        Panel = null;
        base.HidePanel();
    }

    /// <summary>The last blow is still to be seen.</summary>
    protected override void OnRecovery() => SetPanelVisible(false);
}
