namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;

/// <summary>A skin that is for sale. The stage shows its model instead of the worn one.</summary>
public sealed class SkinOffer : MenuPart
{
    [StateKey]
    private const string SKIN_SHOW = "skinShow",
        SKIN_INFO = "skinInfo";

    [EventKey]
    private const string SHOW_SKIN = "showSkin";

    private Action _wear = () => { };

    public SkinOffer(Menu menu)
        : base(menu)
    {
        Page.OnEvent(SHOW_SKIN, UIEvent.Close, Close);
        Page.OnEvent(SHOW_SKIN, UIEvent.Buy, () => Menu.Get<DiamondShop>().BuySkin(State[SKIN_INFO], _wear));
    }

    /// <param name="wear">puts the skin on, once it is the player's</param>
    public void Show(Json skin, SystemValue showOnStage, Action wear)
    {
        _wear = wear;
        State[SKIN_INFO] = Define.Refresh(StrengthenInfo.fields, skin);
        Page.Trigger(showOnStage, skin["key"].Text);
        Set(SKIN_SHOW, true);
    }

    public void Close()
    {
        Page.Trigger(MainSpaceEvent.HideCharacterSkin);
        Page.Trigger(MainSpaceEvent.HideHeroSkin);
        Set(SKIN_SHOW, false);
    }
}
