/*
 * Spends the player's gold and picks on timers of their own, one for each kind of check.
 * ProcessPriorityActions goes through them in a fixed order: card, shop, badge, consumable, skill.
 * A check that is due sets its next time and calls its helper, and a helper that reports success
 * ends the pass, so later checks stay due for the next call. Badge and consumable purchases share
 * Budget, which holds back part of the gold, while the shop weighs its cost against all of it.
 */
namespace Game.AiScript;

using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Periodic checks that are independent of the round: cards, the shop, badges, consumables and the character's skill.
/// </summary>
public sealed partial class AiGameScript
{
    private const int NextCardDelay = 2000;
    /// <summary>
    /// A budget must exceed this: 4 counts as nothing, 5 can be spent.
    /// </summary>
    private const int MinBudget = 4;
    /// <summary>
    /// The highest level from which the shop is still upgraded, so the last upgrade leads to level
    /// 4.
    /// </summary>
    private const int HighestShopLevel = 3;
    /// <summary>
    /// Likewise the level from which a badge is still upgraded: one of level 2 is, one of level 3
    /// is not.
    /// </summary>
    private const int HighestBadgeLevel = 2;
    private const int MaxCardCopies = 5;

    // The run times of the next checks.
    private float _cdCard;
    private float _cdShop;
    private float _cdBadge;
    private float _cdConsumable;
    private float _cdSkill;

    private GameDefineModule Tables => _core.GetModule<GameDefineModule>()!;

    /// <summary>The first check that submits a command ends the pass. Cards come first.</summary>
    private void ProcessPriorityActions()
    {
        if (Logic.GetPlayer(_aiInfo.id) is not { } player)
            return;
        if (_config.cardEnabled && _cdCard <= Now)
        {
            // A player may hold as many cards as his level. While some are missing, the short
            // fixed delay applies, so that he catches up quickly; otherwise the delay is drawn
            // from the configured range.
            var due = player.account.cardList.Count < player.level;
            _cdCard = Now + (due ? NextCardDelay : Draw(_config.cardCheckCD));
            if (due)
            {
                ProcessSelectCard(player);
                return;
            }
        }
        if (_config.shopEnabled && _cdShop <= Now)
        {
            // Set before the attempt, so a refusal for lack of gold waits as long as a success.
            _cdShop = Now + Draw(_config.shopCheckCD);
            if (ProcessLevelUpShop(player))
                return;
        }
        if (_config.badgeEnabled && _cdBadge <= Now)
        {
            // This check runs before its timer is set, because the delay depends on the result.
            // With a range of 10000 to 20000, success draws from 5000 to 9999 and failure from
            // 10000 to 19999.
            var done = ProcessBadge(player);
            _cdBadge =
                Now + Draw(done ? new(_config.badgeCheckCD.X / 2, _config.badgeCheckCD.X) : _config.badgeCheckCD);
            if (done)
                return;
        }
        if (_config.consumableEnabled && _cdConsumable <= Now)
        {
            _cdConsumable = Now + Draw(_config.consumableCheckCD);
            if (ProcessConsumable(player))
                return;
        }
        if (_config.skillEnabled && _cdSkill <= Now)
        {
            _cdSkill = Now + Draw(_config.skillCheckCD);
            ProcessSkill(player);
        }
    }

    /// <summary>
    /// The upper end is exclusive, and X must not exceed Y or Next throws.
    /// </summary>
    private int Draw(Vector2Int range) => _ramdom.Next(range.X, range.Y);

    /// <summary>Strong agents score cards by their strategy and prefer cards that they already hold.</summary>
    private void ProcessSelectCard(GamePlayer player)
    {
        List<Card> cards = [.. Tables.GetAll<Card>().Where(card => card.Show)];
        if (cards.Count == 0)
            return;
        // With targetQuality 0.7 about three picks in ten are random; with 1 none are, since
        // NextDouble stays below 1.
        if (_ramdom.NextDouble() > _config.targetQuality)
        {
            var randomCard = cards[_ramdom.Next(0, cards.Count)];
            Log(
                "[AiGameScript] SelectCard(random): id={0}, cardId={1}, name={2}",
                _aiInfo.id,
                randomCard.Id,
                randomCard.Name
            );
            SubmitAction(GameAction.SelectCard, randomCard.Id);
            return;
        }

        AiDataAnalyzer.Instance.Analyze(Tables);
        var best = cards.MaxBy(Score)!;
        Log("[AiGameScript] SelectCard(scored): id={0}, cardId={1}, score={2}", _aiInfo.id, best.Id, Score(best));
        SubmitAction(GameAction.SelectCard, best.Id);

        // The bonus of 15 outweighs seven steps of quality, worth 14. It applies to cards held one
        // to five times, so a sixth copy still gets it and a seventh does not.
        int Score(Card card) =>
            AiDataAnalyzer.Instance.ScoreCard(card.Id, _currentStrategy)
            + 2 * card.Quality
            + (player.account.cardMap.GetValueOrDefault(card.Id) is >= 1 and <= MaxCardCopies ? 15 : 0);
    }

    /// <summary>Needs between one and three times the cost, depending on economyAwareness.</summary>
    private bool ProcessLevelUpShop(GamePlayer player)
    {
        // The cost is 4 * (shopLevel + 1), so 8 at level 1. With economyAwareness 0.5 the factor
        // is 2 and the agent waits for 16 gold.
        if (
            player.shopLevel > HighestShopLevel
            || (1 + 2 * (1 - _config.economyAwareness)) * 4 * (player.shopLevel + 1) > player.gold
        )
        {
            return false;
        }

        SubmitAction(GameAction.LevelUpShop);
        return true;
    }

    /// <summary>The gold that the agent may spend; 0 if it is too little to buy anything.</summary>
    private int Budget(GamePlayer player)
    {
        // The part held back is rounded down: 21 gold at awareness 0.5 keeps 10 and leaves 11.
        var budget = player.gold - (int)(_config.economyAwareness * player.gold);
        return budget > MinBudget ? budget : 0;
    }

    /// <summary>Buys a badge for a building without one, front buildings first; otherwise upgrades a badge.</summary>
    private bool ProcessBadge(GamePlayer player)
    {
        if (Budget(player) is not (> 0 and var budget))
            return false;
        List<GameBuild> withoutBadge = [.. AliveBuilds.Where(build => build.toolId == 0)];
        // If no front building lacks a badge, front is null; the first other building then
        // receives one, and the badges are scored for a place behind the front.
        var front = withoutBadge.FindLast(build => build.IsFront);
        if ((front ?? withoutBadge.FirstOrDefault()) is { } receiver)
        {
            AiDataAnalyzer.Instance.Analyze(Tables);
            var badge = Tables
                .GetAll<Tool>()
                .Where(tool => tool is { Type: "install", Show: true } && tool.Buy <= budget)
                .MaxBy(tool => AiDataAnalyzer.Instance.ScoreBadge(tool.Id, isFront: front is not null));
            if (badge is not null)
            {
                SubmitAction(GameAction.BuyItemToBuild, badge.Id, receiver.GetId());
                return true;
            }
        }
        // Also reached when a building lacks a badge but none on sale fits the budget.
        if (!_config.badgeUpgradeEnabled || AliveBuilds.FirstOrDefault(CanUpgrade) is not { } upgradable)
            return false;
        SubmitAction(GameAction.LevelUpItemByBuild, upgradable.GetId());
        return true;

        // LevelUp is the price of the next level, and a badge with 0 there cannot be upgraded.
        bool CanUpgrade(GameBuild build) =>
            build.toolId != 0
            && Tables.GetTool(build.toolId) is { LevelUp: > 0, Level: <= HighestBadgeLevel } badge
            && badge.LevelUp <= budget;
    }
}
