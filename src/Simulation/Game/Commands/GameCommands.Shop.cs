/*
 * Spends and refunds gold for level-up cards, shop levels, shop items and item cards. Apply calls
 * these handlers, and each returns an empty string on success or the refusal that the player
 * reads. What they share is the player's gold and account.itemList, where 0 marks a free slot. A
 * failed command is not rolled back, so the refusals are tested before gold or slots change.
 */
namespace Game;

using Game.Basics;
using Game.Defines;
using static Game.GameLogicModule;

/// <summary>Commands for level-up cards, the item shop and item cards.</summary>
public sealed partial class GameCommands
{
    /// <summary>The price of rerolling the shop's offers.</summary>
    internal const int RefreshPrice = 1;
    private const int ShopPrice = 4;
    /// <summary>
    /// Levels 0 to 3 cost 4, 8, 12 and 16 gold; from level 4 on the price is 0.
    /// </summary>
    private const int LastPaidShopLevel = 4;
    private const int MaxToolLevel = 3;

    /// <summary>The price of the next shop level. Levels above the last paid one are free.</summary>
    internal static int ShopLevelPrice(int level) =>
        level is >= 0 and < LastPaidShopLevel ? ShopPrice * (level + 1) : 0;

    /// <summary>
    /// An unknown id throws, which Handle turns into a failed command.
    /// </summary>
    private Tool GetTool(int id) => rules.Tables.GetTool(id) ?? throw new ArgumentException($"there is no item {id}");

    /// <summary>
    /// Takes the whole price or nothing. Callers must act only on true; a price of 0 passes with no
    /// gold at all.
    /// </summary>
    private bool Pay(GamePlayer player, int price)
    {
        if (player.gold < price)
            return false;
        rules.AddGold(player.id, -price);
        return true;
    }

    private string SelectCardAction(GamePlayer player, int id)
    {
        if (!player.AddCard(id))
            return InvalidOperation;
        rules.RefreshPlayer(player);
        return "";
    }

    private string LevelUpShopAction(GamePlayer player)
    {
        // The price comes from the level before the increment, so going from 1 to 2 costs 8.
        if (!Pay(player, ShopLevelPrice(player.shopLevel)))
            return NoGold;
        player.shopLevel++;
        return "";
    }

    // The player's own client draws the next offers when the payment is confirmed.
    private string PayRefreshShopAction(GamePlayer player) => Pay(player, RefreshPrice) ? "" : NoGold;

    private string PayRefreshCardAction(GamePlayer player) =>
        Pay(player, rules.RefreshLevelUpCardGold(player)) ? "" : NoGold;

    private string BuyItemAction(GamePlayer player, int id)
    {
        var tool = GetTool(id);
        if (player.gold < tool.Buy)
            return NoGold;
        // A full bag is refused before any gold is taken.
        var free = player.account.itemList.IndexOf(0);
        if (free < 0)
            return "道具栏已满";
        player.ChangeItem(free, id);
        rules.AddGold(player.id, -tool.Buy);
        return "";
    }

    private string SellItemAction(GamePlayer player, int index)
    {
        // Read the item before clearing its slot, because the id there decides the refund.
        var tool = GetTool(player.account.itemList[index]);
        player.ChangeItem(index, 0);
        rules.AddGold(player.id, tool.Sell);
        return "";
    }

    private string LevelUpItemByListAction(GamePlayer player, int index) =>
        LevelUp(player, player.account.itemList[index], next => player.ChangeItem(index, next));

    private string LevelUpItemByBuildAction(GamePlayer player, GameBuild build) =>
        Owns(player, build) ? LevelUp(player, build.toolId, next => Install(player, build, next)) : Refused;

    /// <summary>
    /// The caller's replace writes the new id to where the item sits, a bag slot or a building, so
    /// both upgrade commands share these checks.
    /// </summary>
    private string LevelUp(GamePlayer player, int id, Action<int> replace)
    {
        var tool = GetTool(id);
        if (player.gold < tool.LevelUp)
            return NoGold;
        if (tool.LevelUp == 0)
            return "道具数据异常";
        // Level 2 can still become 3; level 3 is the end.
        if (tool.Level >= MaxToolLevel)
            return "道具等级异常";
        rules.AddGold(player.id, -tool.LevelUp);
        replace(rules.Tables.GetTool(tool.Category, tool.Level + 1)!.Id);
        return "";
    }

    /// <summary>Draws a card into the first free slot, with the frame's random generator.</summary>
    private string DrawCardAction(GamePlayer? player)
    {
        if (player is null)
            return NoPlayer;
        var hand = player.account.itemList;
        // Pads a short hand with zeros, so that IndexOf can find the unused slots.
        while (hand.Count < CardModeHandSize)
            hand.Add(0);
        var free = hand.IndexOf(0);
        if (free < 0)
            return "手牌已满";
        if (rules.Map is not { UseList: { Length: > 0 } cards })
            return "无可用卡牌";
        player.ChangeItem(free, cards[rules.GameRandom.Next(0, cards.Length)]);
        return "";
    }

    /// <summary>Plays an item card. Whoever held it gets another one.</summary>
    private string UseCardAction(GamePlayer? player, int cardId, byte dataType, object? param)
    {
        if (player is null)
            return NoPlayer;
        if (cardId < 1)
            return "无效卡牌";
        if (rules.Tables.GetTool(cardId) is not { } card)
            return "道具不存在";
        var build = card.Type == "install" ? rules.FindBuild(param) : null;
        if (build is not null && !Owns(player, build))
            return Refused;
        if (player.gold < card.Buy)
            return NoGold;
        // The aim is checked before paying, since a refusal after that would cost the player the
        // gold.
        if (card.Type == "use" && RefuseAim(player, card.DirectId, dataType, param) is { Length: > 0 } refusal)
            return refusal;
        rules.AddGold(player.id, -card.Buy);
        if (build is not null)
            Install(player, build, cardId);
        else if (card.Type == "use")
            rules.ExecuteDirect(player.id, card.DirectId, dataType, param);
        // IsPermitted checks only people's commands for holding the card, so a computer player's
        // card may be missing here; then nothing is dealt.
        var slot = player.account.itemList.IndexOf(cardId);
        if (slot >= 0)
            rules.DealCard(player, slot);
        return "";
    }
}
