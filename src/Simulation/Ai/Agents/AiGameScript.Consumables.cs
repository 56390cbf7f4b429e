/*
 * Turns the usable items, cards or skill of a player into at most one cast per check.
 * ProcessConsumable gathers candidates from the item slots or from the map's card list, and
 * TryConsume ranks them, blurs the ranking according to the agent's skill and tries them in turn;
 * if no item is cast, an item may be bought for a later check. ProcessSkill has a single candidate
 * and skips the ranking. Both routes end in TryUseDirect, which picks the target, checks the
 * cooldown they share, and submits the command.
 */
namespace Game.AiScript;

using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// Consumables, item cards and the character's skill. Each casts a direct at a building or a road cell.
/// </summary>
public sealed partial class AiGameScript
{
    /// <summary>The cooldown of one direct on the same building.</summary>
    private const float DirectSameTargetCooldownMs = 30000;

    /// <summary>
    /// Maps a direct and its target's cell to the time of the last cast. Items, cards and the skill
    /// share the entries, so a skill cast also blocks an item with the same direct there.
    /// </summary>
    private readonly Dictionary<(int Direct, Vector2Int Cell), float> _directTargetCooldown = [];

    private readonly record struct UseCandidate(int Argument, int Direct, DirectUsage Usage, int Priority);

    /// <summary>
    /// Returns true if a command was submitted, which ends the caller's pass. In card mode the item
    /// slots are ignored and nothing is bought.
    /// </summary>
    private bool ProcessConsumable(GamePlayer player)
    {
        var fromCards = Logic.Map?.MapConfig is { ItemCardMode: true };
        if (TryConsume(player, fromCards))
            return true;
        return !fromCards && _config.consumableBuyEnabled && TryBuyConsumable(player);
    }

    private bool TryConsume(GamePlayer player, bool fromCards)
    {
        List<UseCandidate> uses = [.. fromCards ? FindCards(player) : FindItems(player)];
        if (uses.Count == 0)
            return false;
        StableSort.Sort(uses, (a, b) => b.Priority.CompareTo(a.Priority));

        // A strong agent takes the best; a weaker one picks among the best few, and sometimes at random.
        var window = (int)Math.Round(4 * (1 - Math.Clamp(_config.targetQuality, 0, 1)));
        // The list is in descending order, so the leading run holds all uses within the window.
        // With targetQuality 0.5 the window is 2, and priorities 10, 9, 7 give a topCount of 2.
        // With quality 1 only ties with the best remain.
        var topCount = uses.TakeWhile(use => use.Priority >= uses[0].Priority - window).Count();
        // A partial shuffle: only the best few change places, and the rest stay behind them in
        // order as fallbacks.
        for (var i = 0; i < topCount; i++)
            Swap(i, _ramdom.Next(i, topCount));
        // A misjudgement may bring even the lowest use to the front. The use it displaces stays in
        // the list and can still be tried.
        if (_config.misjudgeRate > 0 && _ramdom.NextDouble() < _config.misjudgeRate)
            Swap(0, _ramdom.Next(0, uses.Count));

        var action = fromCards ? GameAction.UseCard : GameAction.UseItem;
        // Exists stops at the first success, so one command at most goes out. A use without a
        // target or still on cooldown just passes the turn to the next.
        return uses.Exists(use => TryUseDirect(use.Direct, use.Usage, action, use.Argument));

        void Swap(int a, int b) => (uses[a], uses[b]) = (uses[b], uses[a]);
    }

    private IEnumerable<UseCandidate> FindCards(GamePlayer player)
    {
        // The level limit depends on the run time. Cards are checked against all the player's
        // gold, not against Budget.
        var highest = ItemCardLevel.At(_core.RunTime);
        foreach (var id in Logic.Map?.UseList ?? [])
        {
            if (
                Tables.GetTool(id) is { Type: "use" } card
                && card.Level <= highest
                && card.Buy <= player.gold
                && CandidateFor(card, id) is { } use
            )
            {
                yield return use;
            }
        }
    }

    private IEnumerable<UseCandidate> FindItems(GamePlayer player)
    {
        // The slot number, not the item id, becomes the argument of the command. An id of 0 marks
        // an empty slot.
        foreach (var (slot, id) in player.account.itemList.Index())
        {
            if (id != 0 && Tables.GetTool(id) is { Type: "use" } item && CandidateFor(item, slot) is { } use)
                yield return use;
        }
    }

    /// <summary>
    /// Returns null for a tool whose direct has no known usage, which keeps it from being cast and
    /// also from being bought.
    /// </summary>
    private UseCandidate? CandidateFor(Tool tool, int argument)
    {
        var usage = AiDirectUsageTools.Classify(Tables.GetDirect(tool.DirectId));
        if (usage == DirectUsage.None)
            return null;
        return new(argument, tool.DirectId, usage, AiDirectUsageTools.ComputePriority(usage, tool.Buy));
    }

    private bool TryBuyConsumable(GamePlayer player)
    {
        // Buying needs an empty slot as well as a budget above zero.
        if (!player.account.itemList.Contains(0) || Budget(player) is not (> 0 and var budget))
            return false;
        AiDataAnalyzer.Instance.Analyze(Tables);
        // CandidateFor serves only as a test here, so its argument 0 has no meaning. Without it
        // the agent could fill its slots with items that it cannot cast.
        var item = Tables
            .GetAll<Tool>()
            .Where(tool =>
                tool is { Type: "use", Show: true }
                && tool.Buy <= budget
                && Score(tool) > 0
                && CandidateFor(tool, 0) is not null
            )
            .MaxBy(Score);
        if (item is null)
            return false;
        SubmitAction(GameAction.BuyItem, item.Id);
        return true;

        int Score(Tool tool) => AiDataAnalyzer.Instance.ScoreConsumable(tool.Id, _currentStrategy);
    }

    private void ProcessSkill(GamePlayer player)
    {
        // A direct id of 0 means that there is no skill to cast.
        if (
            Tables.GetCharacter(player.account.characterId) is not { DirectId: not 0 and var id }
            || Tables.GetDirect(id) is not { } direct
        )
        {
            return;
        }

        var usage = AiDirectUsageTools.Classify(direct);
        if (usage != DirectUsage.None)
            TryUseDirect(id, usage, GameAction.UseSkill, id);
    }

    /// <param name="argument">The item's slot, the card id or the skill's direct id.</param>
    private bool TryUseDirect(int directId, DirectUsage usage, GameAction action, int argument)
    {
        // The roll is made anew for each candidate, so a longer list makes it less likely that the
        // agent stays idle altogether.
        if (_config.idleRate > 0 && _ramdom.NextDouble() < _config.idleRate)
            return false;
        if (FindBuildByUsage(usage) is not { } target || Tables.GetDirect(directId) is not { } direct)
            return false;
        var use = (directId, target.GetPosition());
        // A cast at 10000 blocks the same direct on that cell until just before 40000.
        if (_directTargetCooldown.TryGetValue(use, out var last) && Now - last < DirectSameTargetCooldownMs)
            return false;
        if (DirectAim.At(_core, _aiInfo.player, direct, target) is not var (dataType, place))
            return false;
        SubmitAction(action, argument, dataType, place);
        // Set only after the command is submitted, so a failed attempt does not block the target.
        _directTargetCooldown[use] = Now;
        return true;
    }

    private GameBuild? FindBuildByUsage(DirectUsage usage)
    {
        if (usage == DirectUsage.None)
            return null;
        // Quality 1 gives 1, the top building only; 0.5 gives 3 and 0 gives 5.
        var topK = (int)Math.Round(5 - 4 * Math.Clamp(_config.targetQuality, 0, 1));
        // The fallback to the base building belongs to the friendly branch only. Without a hostile
        // neighbour, the enemy branch returns null and nothing is cast.
        return AiDirectUsageTools.IsEnemyOriented(usage)
            ? PickRandomFromTop(CollectEnemyBuilds(), topK, byNearest: true)
            : PickRandomFromTop([.. AliveBuilds], topK, byNearest: false) ?? _aiInfo.player.baseBuild;
    }

    /// <summary>The hostile buildings adjacent to the agent's.</summary>
    private List<GameBuild> CollectEnemyBuilds() =>
        [.. OwnBuilds.SelectMany(build => build.Builds.Where(build.IsHostile)).Distinct()];

    /// <summary>
    /// Sorts the list in place, so callers must pass one of their own. Without a base building
    /// there is no distance to measure, and the order falls back to most troops first.
    /// </summary>
    private GameBuild? PickRandomFromTop(List<GameBuild> builds, int topK, bool byNearest)
    {
        if (builds.Count == 0)
            return null;
        if (byNearest && _aiInfo.player.baseBuild?.GetPosition() is { } capital)
        {
            StableSort.Sort(
                builds,
                (a, b) =>
                    HexCube.Distance(capital, a.GetPosition()).CompareTo(HexCube.Distance(capital, b.GetPosition()))
            );
        }
        else
        {
            StableSort.Sort(builds, (a, b) => b.Troops.CompareTo(a.Troops));
        }

        // The upper bound is exclusive: with topK 3 and two buildings the index is 0 or 1.
        return builds[_ramdom.Next(0, Math.Min(topK, builds.Count))];
    }
}
