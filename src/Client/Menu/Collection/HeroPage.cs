namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>One hero: recruiting and training it, and choosing its tricks and its skin.</summary>
public sealed class HeroPage : CollectionPage
{
    [StateKey]
    private const string HERO_PAGE = "heroPage",
        HERO_INFO = "heroInfo",
        HERO_SKIN_LIST = "heroSkinList";

    /// <summary>The shown hero's five slots; the tricks that fit the chosen one; the level that opens it.</summary>
    [StateKey]
    private const string HERO_SLOT_LIST = "heroSlotList",
        HERO_TRICK_LIST = "heroTrickList",
        HERO_SLOT_LEVEL = "heroSlotLevel";

    /// <summary>In the shown hero: the attributes that the next level changes, as they will be.</summary>
    [StateKey]
    private const string NEXT_ATTR = "nextAttr";

    /// <summary>The members of a slot: whether the hero's level opens it, the trick in it, and whether one is free.</summary>
    [StateKey]
    private const string SLOT_OPEN = "open",
        SLOT_TRICK = "trick",
        SLOT_FREE = "free";

    [EventKey]
    private const string SHOW_HERO_PAGE = "showHeroPage";

    public static readonly string[] SlotsByLevel = ["active", "attr1", "passive", "attr2", "strengthen"];

    private int heroIndex;

    public HeroPage(Menu menu)
        : base(menu, HERO_PAGE, SHOW_HERO_PAGE)
    {
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Buy, BuyHero);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Upgrade, UpgradeHero);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Switch, (string slot) => ShowSlot(slot));
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Switch, (int index) => PickTrick(index));
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.UnLock, UnlockTrick);
        Page.OnEvent(SHOW_HERO_PAGE, UIEvent.Select, (int index) => ChooseSkin(index));
    }

    private Json Shown => State[HERO_INFO];
    private string ShownSlot => Shown[UserHeroInfo.SelectKey].Text;
    private Json ShownTrick => Shown[UserHeroInfo.SelectItem];
    private SkinOffer Offer => Menu.Get<SkinOffer>();

    /// <param name="index">the hero's place in the list of all</param>
    public void Open(int index)
    {
        heroIndex = index;
        Open();
    }

    protected internal override void OnShow()
    {
        LoadHero();
        ShowSlot(SlotsByLevel[0]);
        ShowModel();
    }

    protected internal override void OnHide()
    {
        Offer.Close();
        Page.Trigger(MainSpaceEvent.HideHero);
    }

    private void LoadHero()
    {
        var hero = UserHeroInfo.Refresh(Menu.Get<HeroListPage>().LoadHeroes()[heroIndex]);
        var attributes = InBattle(hero[UserHeroInfo.Attr]);
        hero[UserHeroInfo.Attr] = attributes;
        if (hero[UserHeroInfo.Buy].Flag && !hero[UserHeroInfo.Max].Flag)
        {
            var levels = hero[UserHeroInfo.Info][HeroInfo.UnitInfo][UnitInfo.Levels];
            var next = InBattle(levels[hero[UserHeroInfo.Level].Int + 1][UnitLevelInfo.Attr]);
            foreach (var id in next.Keys.Where(id => next[id].Int == attributes[id].Int).ToList())
                next.Remove(id);
            hero[NEXT_ATTR] = next;
        }
        State[HERO_INFO] = hero;

        Json InBattle(Json own) =>
            AttributesInBattle(own, SlotsByLevel.Select(slot => hero[slot]["id"].Int), hero[UserHeroInfo.Skin].Int);
    }

    private void ShowModel()
    {
        ListSkins(HERO_SKIN_LIST, Shown);
        Page.Trigger(MainSpaceEvent.ShowHero, Shown[UserHeroInfo.SkinKey].Text);
    }

    /// <summary>Reads the hero from the profile again, and keeps what the player has highlighted.</summary>
    private void ReloadHero()
    {
        var slot = ShownSlot;
        var index = Shown[UserHeroInfo.SelectIndex].Int;
        LoadHero();
        ShowTrick(slot, index);
    }

    private void ShowSlot(string slot)
    {
        var hasChoice = Shown[UserHeroInfo.Info][slot].IsList;
        ShowTrick(slot, hasChoice ? UserHeroInfo.GetItemIndex(Shown, slot) : 0);
    }

    private void ShowTrick(string slot, int index)
    {
        Shown[UserHeroInfo.SelectKey] = slot;
        Shown[UserHeroInfo.SelectIndex] = index;
        UserHeroInfo.RefreshItem(Shown);

        var tricks = Shown[UserHeroInfo.Info][slot];
        State[HERO_TRICK_LIST] = tricks.IsList ? tricks : Json.List([tricks]);
        State[HERO_SLOT_LEVEL] = UserHeroInfo.UnlockLevel(slot);
        Set(HERO_SLOT_LIST, Json.List(SlotsByLevel.Select(DescribeSlot)));
    }

    private Json DescribeSlot(string slot)
    {
        var level = UserHeroInfo.UnlockLevel(slot);
        return Json.Object()
            .With("key", slot)
            .With("name", $"HERO_SLOT_{slot}")
            .With("level", level)
            .With(SLOT_OPEN, Shown[UserHeroInfo.Level].Int >= level)
            .With(SLOT_TRICK, Shown[slot])
            .With(SLOT_FREE, UserHeroInfo.OffersFreeTrick(Shown, slot));
    }

    private void BuyHero() =>
        AskToRecruit(Shown["info"], () => GameRequest.BuyHero(Shown["id"].Int, OnSuccess("购买成功！", ReloadHero)));

    private void UpgradeHero() => GameRequest.UpgradeHero(Shown["id"].Int, OnSuccess("升级成功！", ReloadHero));

    /// <summary>Highlights a trick, and puts it into the slot if it is unlocked.</summary>
    private void PickTrick(int index)
    {
        ShowTrick(ShownSlot, index);
        if (Shown[UserHeroInfo.Allow].Flag && ShownTrick[TrickInfo.Purchase].Flag)
            GameRequest.SelectHeroItem(Shown["id"].Int, ShownSlot, ShownTrick["id"].Int, _ => ReloadHero());
    }

    private void UnlockTrick() =>
        GameRequest.UnLockHeroItem(
            Shown["id"].Int,
            ShownSlot,
            ShownTrick["id"].Int,
            Shown[UserHeroInfo.Free].Flag,
            OnSuccess("解锁成功！", ReloadHero)
        );

    /// <summary>Puts an owned skin on; any other is offered for sale.</summary>
    private void ChooseSkin(int index)
    {
        var skin = State[HERO_SKIN_LIST][index];
        if (!skin[StrengthenInfo.Purchase].Flag)
            Offer.Show(skin, MainSpaceEvent.ShowHeroSkin, Wear);
        else if (skin["id"].Int != Shown["skin"].Int)
            Wear();

        void Wear() => GameRequest.SwitchHeroSkin(Shown["id"].Int, skin["id"].Int, _ => ShowWornSkin());
    }

    private void ShowWornSkin()
    {
        Offer.Close();
        ReloadHero();
        ShowModel();
    }
}
