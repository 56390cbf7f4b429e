namespace project.game.page;

using Core.Defines;
using Game.Defines;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>One commander: recruiting, training and using them, and their skins.</summary>
public sealed class CommanderPage : CollectionPage
{
    /// <summary>
    /// The shown commander, his troops, and the small list from which another one is opened without leaving the page.
    /// </summary>
    [StateKey]
    private const string UNIT_PAGE = "unitPage",
        UNIT_INFO = "unitInfo",
        UNIT_TROOPS = "unitTroops",
        UNIT_SKIN_LIST = "unitSkinList",
        UNIT_LIST_MODAL = "unitListModal";

    /// <summary>The shown commander's tricks; of each, how many levels bring it and how many of those are reached.</summary>
    [StateKey]
    private const string UNIT_TRICK_LIST = "unitTrickList",
        TRICK_RANKS = "ranks",
        TRICK_RANK = "rankReached";

    [EventKey]
    private const string SHOW_UNIT_PAGE = "showUnitPage",
        SHOW_UNIT_LIST = "showUnitList";

    /// <summary>The troops' sizes, which follow the capital: camp, fort, castle.</summary>
    private static readonly string[] TroopSizes = ["small", "middle", "large"];

    /// <summary>The tables change the time between two shots, steps or recruits.</summary>
    private static readonly string[] ChangesOfTime =
    [
        GAME_OBJECT_ATTR.AttackSpeedChange,
        GAME_OBJECT_ATTR.SpeedChange,
        GAME_OBJECT_ATTR.RecoverySpeedChange,
    ];

    private int unitIndex;

    public CommanderPage(Menu menu)
        : base(menu, UNIT_PAGE, SHOW_UNIT_PAGE)
    {
        Page.OnClick(SHOW_UNIT_LIST, () => Set(UNIT_LIST_MODAL, true));
        Page.OnEvent(SHOW_UNIT_LIST, UIEvent.Close, () => Set(UNIT_LIST_MODAL, false));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Buy, BuyCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Switch, UseCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Upgrade, UpgradeCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Switch, (string size) => ShowCommander(size));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Select, (int index) => ChooseSkin(index));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Next, () => StepSkin(1));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Prev, () => StepSkin(-1));
    }

    private Json Shown => State[UNIT_INFO];
    private SkinOffer Offer => Menu.Get<SkinOffer>();

    /// <param name="index">the commander's place in the list of all</param>
    public void Open(int index)
    {
        unitIndex = index;
        Open();
    }

    public void UpgradeCommander() =>
        GameRequest.UpgradeCharacter(Shown["id"].Int, OnSuccess("升级成功！", () => ShowCommander(TroopSizes[0])));

    protected internal override void OnShow()
    {
        Offer.Close();
        State[UNIT_LIST_MODAL] = false;
        ShowCommander(TroopSizes[0]);
    }

    protected internal override void OnHide()
    {
        Offer.Close();
        Page.Trigger(MainSpaceEvent.HideUnit);
    }

    /// <summary>Every change of the profile replaces the list, so the page takes its record from there again.</summary>
    private void ShowCommander(string size)
    {
        var commanders = State[PlayerData.UNIT_LIST];
        var entry = commanders[unitIndex];
        entry[UserCharacterInfo.Type] = size;
        entry[UserCharacterInfo.Index] = Array.IndexOf(TroopSizes, size) + 1;
        var refreshed = Define.Refresh(UserCharacterInfo.fields, entry);
        ShowHowMuchFaster(refreshed[UserCharacterInfo.Attr]);
        commanders[unitIndex] = refreshed;
        State[UNIT_INFO] = refreshed;
        var tricks = Shown["info"]["tricks"];
        State[UNIT_TRICK_LIST] = Json.List(
            tricks.GroupBy(trick => trick["id"].Int).Select(DescribeTrick).OrderBy(trick => trick["level"].Int)
        );
        var attributes = AttributesInBattle(
            Shown["info"]["unitInfo"]["levels"][0]["attr"],
            tricks.Where(IsReached).Select(trick => trick["id"].Int),
            Shown[UserCharacterInfo.Skin].Int
        );
        State[UNIT_TROOPS] = Json.Object().With("attr", attributes);
        ListSkins(UNIT_SKIN_LIST, Shown);
        ShowModel(Shown[UserCharacterInfo.SkinKey]);
    }

    private static void ShowHowMuchFaster(Json bonus)
    {
        foreach (var key in ChangesOfTime)
        {
            var id = $"{GameCoreManager.single.DefineModule!.GetAttrByKey(key)!.refInfo.id}";
            if (bonus[id].Int is not 0 and var change)
                bonus[id] = MathTools.ChangeOfSpeed(change);
        }
    }

    private Json DescribeTrick(IEnumerable<Json> ranks) =>
        ranks.First().Copy().With(TRICK_RANKS, ranks.Count()).With(TRICK_RANK, ranks.Count(IsReached));

    private bool IsReached(Json trick) => trick["level"].Int <= Shown["level"].Int;

    private void ShowModel(Json skinKey)
    {
        Page.Trigger(MainSpaceEvent.ShowUnit, $"{skinKey.Text}-{Shown[UserCharacterInfo.Type].Text}");
        Page.RefreshUI();
    }

    private void BuyCommander() =>
        AskToRecruit(
            Shown["info"],
            () => GameRequest.BuyCharacter(Shown["id"].Int, OnSuccess("购买成功！", () => ShowCommander(TroopSizes[0])))
        );

    private void UseCommander()
    {
        GameRequest.SwitchCharacter(Shown["id"].Int, _ => PlayerRoom.ChangePlayer());
        ShowCommander(TroopSizes[0]);
    }

    /// <summary>Puts an owned skin on; any other is offered for sale.</summary>
    private void ChooseSkin(int index)
    {
        var skin = State[UNIT_SKIN_LIST][index];
        if (skin[StrengthenInfo.Purchase].Flag)
        {
            Wear();
            return;
        }
        ShowCommander(Shown[UserCharacterInfo.Type].Text);
        Offer.Show(skin, MainSpaceEvent.ShowCharacterSkin, Wear);

        void Wear() => GameRequest.SwitchCharacterSkin(Shown["info"]["key"].Text, skin["id"].Int, _ => ShowWorn(skin));
    }

    private void ShowWorn(Json skin)
    {
        Offer.Close();
        State[PlayerData.UNIT_LIST][unitIndex][UserCharacterInfo.Skin] = skin["id"].Int;
        ShowCommander(Shown[UserCharacterInfo.Type].Text);
    }

    /// <summary>Shows the next skin on the model without putting it on.</summary>
    private void StepSkin(int step)
    {
        var skins = State[UNIT_SKIN_LIST];
        var next = State[CHOOSE_INDEX].Int + step;
        var index = next < 0 ? skins.Count - 1 : next % skins.Count;
        State[CHOOSE_INDEX] = index;
        ShowModel(skins[index]["key"]);
    }
}
