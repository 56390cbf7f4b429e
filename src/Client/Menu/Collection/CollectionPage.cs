namespace project.game.page;

using System.Globalization;
using Core.Defines;
using Game.Defines;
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

    /// <summary>The attributes of a hero or of a commander's troops, with what tricks and a skin add to them.</summary>
    protected static Json AttributesInBattle(Json own, IEnumerable<int> tricks, int skin)
    {
        var tables = GameCoreManager.single.GameDefineModule!;
        var total = new ObjectAttr(tables.DefineModule);
        foreach (var (id, value) in own.Members)
            total.SetWithId(int.Parse(id, CultureInfo.InvariantCulture), value.Int);

        foreach (var trick in tricks.Select(tables.GetTrick).OfType<Trick>())
        {
            var effects = trick.TargetEffect.Of(DefineType.UnitByte).Values.OfType<StrategyEffect>();
            foreach (var effect in effects.Distinct())
                total.Merge(effect.Attrs);
        }
        total.Merge(tables.GetStrengthen(skin)?.Effect.Attrs);
        total.Set(GAME_OBJECT_ATTR.Speed, new ShowAttr(total).SpeedResult);

        var attributes = Json.Object();
        foreach (var pair in total.Object().Chunk(2))
            attributes[$"{pair[0]}"] = pair[1];
        return attributes;
    }

    /// <summary>The usual look of a commander or hero, then its skins. The one that it wears is highlighted.</summary>
    protected void ListSkins(string listKey, Json wearer)
    {
        var info = wearer["info"];
        var usual = Json.Object().With("id", 0).With("level", 0).With("purchase", true).With("key", info["key"]);
        List<Json> skins = [usual, .. info["skinList"].Select(StrengthenRow)];
        State[listKey] = Json.List(skins);
        State[CHOOSE_INDEX] = skins.FindLastIndex(skin => skin["id"].Int == wearer["skin"].Int);
    }

    /// <summary>Asks before the purse is all but emptied. Whoever cannot pay reads so at once.</summary>
    /// <param name="info">the row of a commander or a hero</param>
    protected static void AskToRecruit(Json info, Action recruit)
    {
        var price = info["consume"][0]["number"].Int;
        var question = Texts.Translate("COLLECTION_RECRUIT_ASK", Texts.Translate(info["name"].Text), price);
        var canPay = GameSingleManager.single.GetUserAttr(ProfileAttr.Gold) >= price;
        ConfirmDialog.AskIf(canPay, "COLLECTION_RECRUIT", question, recruit);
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
