namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

// The list of heroes, and the page on which one is bought, upgraded and given its tricks and its skin.
public sealed partial class MainPage
{
    /// <summary>The shown hero's five slots; the tricks that fit the chosen one; the level that opens it.</summary>
    [StateKey]
    private const string HERO_SLOT_LIST = "heroSlotList",
        HERO_TRICK_LIST = "heroTrickList",
        HERO_SLOT_LEVEL = "heroSlotLevel";

    /// <summary>The members of a slot: whether the hero's level opens it, and the trick in it.</summary>
    [StateKey]
    private const string SLOT_OPEN = "open",
        SLOT_TRICK = "trick";

    private static readonly string[] HeroSlotsByLevel = ["active", "attr1", "passive", "attr2", "strengthen"];

    private int heroIndex;

    private Json ShownHero => state[HERO_INFO];
    private string ShownSlot => ShownHero[UserHeroInfo.SelectKey].Text;
    private Json ShownTrick => ShownHero[UserHeroInfo.SelectItem];

    private void InitHeroEvents()
    {
        Page.OnClick(SHOW_HERO_LIST_PAGE, OpenHeroList);
        Page.OnClick(SHOW_HERO_LIST_PAGE, (int index) => OpenHero(index));
        Page.OnEvent(SHOW_HERO_LIST_PAGE, UIEvent.Close, CloseHeroList);

        Page.OnClick(SHOW_HERO_PAGE, () => Set(HERO_PAGE, true));
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Close, CloseHero);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Buy, BuyHero);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Upgrade, UpgradeHero);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Switch, (string slot) => ShowSlot(slot));
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Switch, (int index) => PickTrick(index));
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.UnLock, UnlockTrick);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Select, (int index) => ChooseHeroSkin(index));
    }

    private void OpenHeroList()
    {
        LoadHeroes();
        state[MAIN_PAGE] = false;
        View?.SetAnnouncementToPageMode();
        Set(HERO_LIST_PAGE, true);
    }

    private void CloseHeroList()
    {
        state[HERO_LIST_PAGE] = false;
        View?.SetAnnouncementToDefaultMode();
        Set(MAIN_PAGE, true);
    }

    private void LoadHeroes() => GameRequest.Heros(heroes => state[HERO_LIST] = heroes);

    private void OpenHero(int index)
    {
        state[HERO_LIST_PAGE] = false;
        state[HERO_PAGE] = true;
        heroIndex = index;
        state[HERO_INFO] = UserHeroInfo.Refresh(state[HERO_LIST][index]);
        ShowSlot(HeroSlotsByLevel[0]);
        ShowHeroModel();
    }

    private void ShowHeroModel()
    {
        ListSkins(HERO_SKIN_LIST, ShownHero);
        Page.Trigger(MainSpaceEvent.ShowHero, ShownHero[UserHeroInfo.SkinKey].Text);
    }

    private void CloseHero()
    {
        CloseSkinPreview();
        state[HERO_PAGE] = false;
        Page.Trigger(MainSpaceEvent.HideHero);
        Set(HERO_LIST_PAGE, true);
    }

    /// <summary>Reads the hero from the profile again, and keeps what the player has highlighted.</summary>
    private void ReloadHero()
    {
        var slot = ShownSlot;
        var index = ShownHero[UserHeroInfo.SelectIndex].Int;
        LoadHeroes();
        state[HERO_INFO] = UserHeroInfo.Refresh(state[HERO_LIST][heroIndex]);
        ShowTrick(slot, index);
    }

    private void ShowSlot(string slot)
    {
        var hasChoice = ShownHero[UserHeroInfo.Info][slot].IsList;
        ShowTrick(slot, hasChoice ? UserHeroInfo.GetItemIndex(ShownHero, slot) : 0);
    }

    private void ShowTrick(string slot, int index)
    {
        ShownHero[UserHeroInfo.SelectKey] = slot;
        ShownHero[UserHeroInfo.SelectIndex] = index;
        UserHeroInfo.RefreshItem(ShownHero);

        var tricks = ShownHero[UserHeroInfo.Info][slot];
        state[HERO_TRICK_LIST] = tricks.IsList ? tricks : Json.List([tricks]);
        state[HERO_SLOT_LEVEL] = UserHeroInfo.UnlockLevel(slot);
        Set(HERO_SLOT_LIST, Json.List(HeroSlotsByLevel.Select(DescribeSlot)));
    }

    private Json DescribeSlot(string slot)
    {
        var level = UserHeroInfo.UnlockLevel(slot);
        return Json.Object()
            .With("key", slot)
            .With("name", $"HERO_SLOT_{slot}")
            .With(LEVEL, level)
            .With(SLOT_OPEN, ShownHero[UserHeroInfo.Level].Int >= level)
            .With(SLOT_TRICK, ShownHero[slot]);
    }

    private void BuyHero() => GameRequest.BuyHero(ShownHero["id"].Int, OnSuccess("购买成功！", ReloadHero));

    private void UpgradeHero() => GameRequest.UpgradeHero(ShownHero["id"].Int, OnSuccess("升级成功！", ReloadHero));

    /// <summary>Highlights a trick, and puts it into the slot if it is unlocked.</summary>
    private void PickTrick(int index)
    {
        ShowTrick(ShownSlot, index);
        if (ShownHero[UserHeroInfo.Allow].Flag && ShownTrick[TrickInfo.Purchase].Flag)
            GameRequest.SelectHeroItem(ShownHero["id"].Int, ShownSlot, ShownTrick["id"].Int, _ => ReloadHero());
    }

    /// <summary>Puts an owned skin on; any other is offered for sale.</summary>
    private void ChooseHeroSkin(int index)
    {
        var skin = state[HERO_SKIN_LIST][index];
        if (!skin[StrengthenInfo.Purchase].Flag)
        {
            OfferSkin(skin, MainSpaceEvent.ShowHeroSkin);
        }
        else if (skin["id"].Int != ShownHero["skin"].Int)
        {
            GameRequest.SwitchHeroSkin(ShownHero["id"].Int, skin["id"].Int, _ => ShowWornHeroSkin());
        }
    }

    private void BuyHeroSkin() =>
        GameRequest.BuyHeroSkin(
            ShownHero["id"].Int,
            state[SKIN_INFO]["id"].Int,
            OnSuccess("购买成功", ShowWornHeroSkin)
        );

    private void ShowWornHeroSkin()
    {
        CloseSkinPreview();
        ReloadHero();
        ShowHeroModel();
    }

    private void UnlockTrick() =>
        GameRequest.UnLockHeroItem(
            ShownHero["id"].Int,
            ShownSlot,
            ShownTrick["id"].Int,
            ShownHero[UserHeroInfo.Free].Flag,
            OnSuccess("解锁成功！", ReloadHero)
        );
}
