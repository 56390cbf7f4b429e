namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;

/// <summary>What the pages share on which the player buys, trains and dresses what they own.</summary>
public abstract class CollectionPage(Menu menu, string flag, string eventKey) : MenuPage(menu, flag, eventKey)
{
    /// <summary>A copy of the table's row, which says whether this player owns it.</summary>
    protected static Json StrengthenRow(Json id) =>
        Define
            .GetRefererData(StrengthenData.type, id.Text)
            .Copy()
            .With(StrengthenInfo.Purchase, GameSingleManager.single.OwnsStrengthen(id.Int));

    /// <summary>The usual look of a commander or hero, then its skins. The one that it wears is highlighted.</summary>
    protected void ListSkins(string listKey, Json wearer)
    {
        var info = wearer["info"];
        var usual = Json.Object().With("id", 0).With("level", 0).With("purchase", true).With("key", info["key"]);
        List<Json> skins = [usual, .. info["skinList"].Select(StrengthenRow)];
        State[listKey] = Json.List(skins);
        State[CHOOSE_INDEX] = skins.FindLastIndex(skin => skin["id"].Int == wearer["skin"].Int);
    }

    /// <summary>The callback of a purchase. <c>GameRequest</c> has already shown the reason for a refusal.</summary>
    protected static Action<bool> OnSuccess(string toast, Action show) =>
        succeeded =>
        {
            if (!succeeded)
                return;
            show();
            Toast.Info(toast);
            ViewTools.Play(SoundType.Upgrade);
        };
}
