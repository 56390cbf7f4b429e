namespace project.game.page;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The list of commanders, the page of one commander, and the preview of a skin that is for sale.
public sealed partial class MainPage
{
    /// <summary>The small list from which another commander is opened without leaving the page.</summary>
    [StateKey]
    private const string UNIT_LIST_MODAL = "unitListModal";

    /// <summary>The shown commander's tricks; of each, how many levels bring it and how many of those are reached.</summary>
    [StateKey]
    private const string UNIT_TRICK_LIST = "unitTrickList",
        TRICK_RANKS = "ranks",
        TRICK_RANK = "rankReached";

    /// <summary>The troops' sizes, which follow the capital: camp, fort, castle.</summary>
    private static readonly string[] TroopSizes = ["small", "middle", "large"];

    private int unitIndex;

    private Json ShownCommander => state[UNIT_INFO];

    private void InitCharacterEvents()
    {
        InitBuildingEvents();
        InitHeroEvents();

        Page.OnClick(SHOW_UNIT_LIST_PAGE, OpenCommanderList);
        Page.OnClick(SHOW_UNIT_LIST_PAGE, (int index) => OpenCommander(index));
        Page.OnEvent(SHOW_UNIT_LIST_PAGE, UIEvent.Close, CloseCommanderList);
        Page.OnClick(SHOW_UNIT_LIST, () => Set(UNIT_LIST_MODAL, true));
        Page.OnEvent(SHOW_UNIT_LIST, UIEvent.Close, () => Set(UNIT_LIST_MODAL, false));

        Page.OnClick(SHOW_UNIT_PAGE, () => Set(UNIT_PAGE, true));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Close, CloseCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Buy, BuyCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Switch, UseCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Upgrade, UpgradeCommander);
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Switch, (string size) => ShowCommander(size));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Select, (int index) => ChooseSkin(index));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Next, () => StepSkin(1));
        Page.OnEvent(SHOW_UNIT_PAGE, UIEvent.Prev, () => StepSkin(-1));

        Page.OnEvent(SHOW_SKIN, UIEvent.Close, CloseSkinPreview);
        Page.OnEvent(SHOW_SKIN, UIEvent.Buy, BuySkin);
    }

    private void OpenCommanderList()
    {
        foreach (var commander in state[UNIT_LIST])
            commander[UserCharacterInfo.Trophy] = Rank.GetCharacterTrophy(commander[UserCharacterInfo.CId].Int);
        state[MAIN_PAGE] = false;
        View?.SetAnnouncementToPageMode();
        Set(UNIT_LIST_PAGE, true);
    }

    private void CloseCommanderList()
    {
        state[UNIT_LIST_PAGE] = false;
        View?.SetAnnouncementToDefaultMode();
        RefreshCurrentCharacter();
        Set(MAIN_PAGE, true);
    }

    private void OpenCommander(int index)
    {
        CloseSkinPreview();
        state[UNIT_LIST_PAGE] = false;
        state[UNIT_LIST_MODAL] = false;
        state[UNIT_PAGE] = true;
        unitIndex = index;
        ShowCommander(TroopSizes[0]);
    }

    private void CloseCommander()
    {
        CloseSkinPreview();
        state[UNIT_PAGE] = false;
        Page.Trigger(MainSpaceEvent.HideUnit);
        Set(UNIT_LIST_PAGE, true);
    }

    /// <summary>Every change of the profile replaces the list, so the page takes its record from there again.</summary>
    private void ShowCommander(string size)
    {
        var entry = state[UNIT_LIST][unitIndex];
        entry[UserCharacterInfo.Type] = size;
        entry[UserCharacterInfo.Index] = Array.IndexOf(TroopSizes, size) + 1;
        var refreshed = Define.Refresh(UserCharacterInfo.fields, entry);
        state[UNIT_LIST][unitIndex] = refreshed;
        state[UNIT_INFO] = refreshed;
        var tricks = ShownCommander["info"]["tricks"].GroupBy(trick => trick["id"].Int);
        state[UNIT_TRICK_LIST] = Json.List(tricks.Select(DescribeTrick).OrderBy(trick => trick["level"].Int));
        ListSkins(UNIT_SKIN_LIST, ShownCommander);
        ShowCommanderModel(ShownCommander[UserCharacterInfo.SkinKey]);
    }

    private Json DescribeTrick(IEnumerable<Json> ranks) =>
        ranks
            .First()
            .Copy()
            .With(TRICK_RANKS, ranks.Count())
            .With(TRICK_RANK, ranks.Count(rank => rank[LEVEL].Int <= ShownCommander[LEVEL].Int));

    private void ShowCommanderModel(Json skinKey)
    {
        Page.Trigger(MainSpaceEvent.ShowUnit, $"{skinKey.Text}-{ShownCommander[UserCharacterInfo.Type].Text}");
        Page.RefreshUI();
    }

    /// <summary>The usual look of a commander or hero, then its skins. The one that it wears is highlighted.</summary>
    private void ListSkins(string listKey, Json wearer)
    {
        var info = wearer["info"];
        var usual = Json.Object().With("id", 0).With("level", 0).With("purchase", true).With("key", info["key"]);
        List<Json> skins = [usual, .. info["skinList"].Select(StrengthenRow)];
        state[listKey] = Json.List(skins);
        state[CHOOSE_INDEX] = skins.FindLastIndex(skin => skin["id"].Int == wearer["skin"].Int);
    }

    /// <summary>A copy of the table's row, which says whether this player owns it.</summary>
    private static Json StrengthenRow(Json id) =>
        Define
            .GetRefererData(StrengthenData.type, id.Text)
            .Copy()
            .With(StrengthenInfo.Purchase, GameSingleManager.single.OwnsStrengthen(id.Int));

    private void BuyCommander() =>
        GameRequest.BuyCharacter(ShownCommander["id"].Int, OnSuccess("购买成功！", () => ShowCommander(TroopSizes[0])));

    private void UpgradeCommander() =>
        GameRequest.UpgradeCharacter(
            ShownCommander["id"].Int,
            OnSuccess("升级成功！", () => ShowCommander(TroopSizes[0]))
        );

    private void UseCommander()
    {
        GameRequest.SwitchCharacter(ShownCommander["id"].Int, _ => PlayerRoom.ChangePlayer());
        ShowCommander(TroopSizes[0]);
    }

    /// <summary>Puts an owned skin on; any other is offered for sale.</summary>
    private void ChooseSkin(int index)
    {
        var skin = state[UNIT_SKIN_LIST][index];
        if (skin[StrengthenInfo.Purchase].Flag)
        {
            GameRequest.SwitchCharacterSkin(ShownCommander["info"]["key"].Text, skin["id"].Int, _ => ShowSkin(skin));
            return;
        }
        ShowCommander(ShownCommander[UserCharacterInfo.Type].Text);
        OfferSkin(skin, MainSpaceEvent.ShowCharacterSkin);
    }

    private void OfferSkin(Json skin, SystemValue showOnStage)
    {
        state[SKIN_INFO] = Define.Refresh(StrengthenInfo.fields, skin);
        Page.Trigger(showOnStage, skin["key"].Text);
        Set(SKIN_SHOW, true);
    }

    private void ShowSkin(Json skin)
    {
        CloseSkinPreview();
        state[UNIT_LIST][unitIndex][UserCharacterInfo.Skin] = skin["id"].Int;
        ShowCommander(ShownCommander[UserCharacterInfo.Type].Text);
    }

    /// <summary>Shows the next skin on the model without putting it on.</summary>
    private void StepSkin(int step)
    {
        var skins = state[UNIT_SKIN_LIST];
        var next = state[CHOOSE_INDEX].Int + step;
        var index = next < 0 ? skins.Count - 1 : next % skins.Count;
        state[CHOOSE_INDEX] = index;
        ShowCommanderModel(skins[index]["key"]);
    }

    private void BuySkin()
    {
        if (state[HERO_PAGE].Flag)
        {
            BuyHeroSkin();
            return;
        }
        var skin = state[SKIN_INFO];
        var commanderKey = ShownCommander["info"]["key"].Text;
        GameRequest.BuyCharacterSkin(commanderKey, skin["id"].Int, OnSuccess("购买成功", () => ShowSkin(skin)));
    }

    private void CloseSkinPreview()
    {
        Page.Trigger(MainSpaceEvent.HideCharacterSkin);
        Page.Trigger(MainSpaceEvent.HideHeroSkin);
        Set(SKIN_SHOW, false);
    }

    /// <summary>The callback of a purchase. <c>GameRequest</c> has already shown the reason for a refusal.</summary>
    private static Action<bool> OnSuccess(string toast, Action show) =>
        succeeded =>
        {
            if (succeeded)
            {
                show();
                Toast.Info(toast);
                ViewTools.Play(SoundType.Upgrade);
            }
        };
}
