namespace Game.Managers;

using Game.Defines;
using Hexmarch;
using Kiv;

// Rewards, prices and conditions. All three are lists of relation triples [type, id, amount].
public sealed partial class GameSingleManager
{
    /// <summary>In the player's store: the player has not been told of the new level yet.</summary>
    public const string LevelUpFlag = "userLevelUp";

    /// <summary>The best time, in seconds, of a campaign map that a reward has opened.</summary>
    private const int UnlockedMapTime = 3600;

    /// <summary>Rewards that are given already, but shown together with the next ones.</summary>
    private List<object?>? _rewardsToShow;

    /// <summary>What a new day has paid, until a page can show it.</summary>
    private readonly List<object?> _paidRewards = [];

    /// <summary>The triple for an amount of a player attribute.</summary>
    public object?[] GetResult(string key, int value) =>
        new RelationTriple(RelationTriple.User, GetUserAttrId(key), value).ToArray();

    /// <summary>Gives the rewards. Only <see cref="HandleReward(object[])"/> shows them too.</summary>
    public void HandleResult(object?[]? results)
    {
        using var change = Change();
        var level = GetUserAttr(ProfileAttr.Level);
        foreach (var reward in RelationTriple.ReadAll(results))
            Give(reward);
        CheckLevel();
        if (GetUserAttr(ProfileAttr.Level) > level)
            CacheTools.SetVal(LevelUpFlag, true, player: true);
    }

    /// <summary>Gives the rewards and returns the change record.</summary>
    public Json HandleResultTrack(object?[]? results) => Track(() => HandleResult(results));

    /// <summary>Gives the rewards and shows them.</summary>
    public void HandleReward(object?[] rewards)
    {
        using var change = Change();
        HandleResult(rewards);
        if (_rewardsToShow is { } later)
            later.AddRange(rewards);
        else
            getRewardCb?.Invoke(rewards);
    }

    /// <summary>What earlier days have still paid, for the menu to show once.</summary>
    public object?[] TakePaidRewards()
    {
        var rewards = _paidRewards.ToArray();
        _paidRewards.Clear();
        return rewards;
    }

    /// <summary>Tells the listener once of everything that is given meanwhile.</summary>
    public void ShowRewardsTogether(Action give)
    {
        var rewards = new List<object?>();
        _rewardsToShow = rewards;
        try
        {
            give();
        }
        finally
        {
            _rewardsToShow = null;
            getRewardCb?.Invoke([.. rewards]);
        }
    }

    /// <summary>The same for the backend's form, a list of {"type", "key", "value"}.</summary>
    public void HandleReward(Json rewardList) =>
        HandleReward(
            rewardList
                .Select(
                    object? (entry) =>
                        new RelationTriple(entry["type"].Text, entry["key"].Int, entry["value"].Int).ToArray()
                )
                .ToArray()
        );

    public bool CheckRequire(object?[]? requires) => HandleRequire(requires);

    /// <summary>Whether every condition of a list holds. A single triple may stand in place of the list.</summary>
    public bool HandleRequire(object?[]? requires)
    {
        var conditions = requires is [string, ..] ? [RelationTriple.Read(requires)] : RelationTriple.ReadAll(requires);
        return conditions.All(condition => Held(condition.Type, condition.Id) >= condition.Amount);
    }

    /// <summary>Takes the whole price and runs the effect, or changes nothing and returns false.</summary>
    public bool HandleConsume(object?[]? consumes, Action effect)
    {
        var costs = Array.FindAll(
            RelationTriple.ReadAll(consumes),
            cost => cost.Type is RelationTriple.User or RelationTriple.Item
        );
        if (!CanPay(costs))
            return false;
        using var change = Change();
        foreach (var cost in costs)
        {
            if (cost.Type == RelationTriple.User)
                AddUserAttr(cost.Id, -cost.Amount);
            else
                AddUserItem(cost.Id, -cost.Amount);
        }
        effect();
        return true;
    }

    public bool ConsumeAndChange(object?[]? consumes, Action? sideEffect) =>
        HandleConsume(consumes, () => sideEffect?.Invoke());

    public object?[] MultiplyConsume(object?[] consumes, int count)
    {
        if (count < 2)
            return consumes;
        return
        [
            .. RelationTriple.ReadAll(consumes).Select(cost => (cost with { Amount = Times(cost.Amount) }).ToArray()),
        ];

        // An overflow would make the price negative.
        int Times(int amount) => int.CreateSaturating((long)amount * count);
    }

    public string BuyMapSlot(int count)
    {
        if (Tables.GetConfig()?.MapConsume is not { Length: > 0 } price)
            return Refusal.NoMapPrice;
        var paid = HandleConsume(
            MultiplyConsume(price, count),
            () => SetUserAttr(ProfileAttr.MapSlots, GetUserAttr(ProfileAttr.MapSlots) + count)
        );
        return paid ? Refusal.None : Refusal.NoResources;
    }

    private string Purchase(object?[]? price, Action effect)
    {
        if (HandleConsume(price, effect))
            return Refusal.None;
        var diamonds = GetUserAttrId(ProfileAttr.Diamonds);
        var lacksDiamonds = RelationTriple
            .ReadAll(price)
            .Any(cost =>
                cost.Type == RelationTriple.User && cost.Id == diamonds && GetUserAttr(diamonds) < cost.Amount
            );
        return lacksDiamonds ? Refusal.NoDiamonds : Refusal.NoGold;
    }

    /// <summary>One currency may stand in a price several times.</summary>
    private bool CanPay(RelationTriple[] costs)
    {
        var remaining = new Dictionary<(string, int), int>();
        foreach (var (type, id, amount) in costs)
        {
            var available = remaining.GetValueOrDefault((type, id), Held(type, id));
            if (available < amount)
                return false;
            remaining[(type, id)] = available - amount;
        }
        return true;
    }

    private int Held(string type, int id) =>
        type switch
        {
            RelationTriple.User => GetUserAttr(id),
            RelationTriple.Item => GetUserItem(id),
            RelationTriple.Custom => GetUserCustom(id),
            _ => 0,
        };

    private void Give(RelationTriple reward)
    {
        switch (reward.Type)
        {
            case RelationTriple.User when reward.Id == GetUserAttrId(ProfileAttr.CampaignProgress):
                UnlockChallengeMaps(reward.Id, reward.Amount);
                break;
            case RelationTriple.User:
                AddUserAttr(reward.Id, reward.Amount);
                break;
            case RelationTriple.Item:
                AddUserItem(reward.Id, reward.Amount);
                break;
            case RelationTriple.Title:
                AddTitle(reward.Id);
                break;
        }
    }

    /// <summary>Counts the campaign as won up to a map. A player who is further keeps that progress.</summary>
    private void UnlockChallengeMaps(int progressAttrId, int lastMapId)
    {
        for (var id = 1; id <= lastMapId; id++)
        {
            var times = challengeMapMap.ObjectAt($"{id}");
            foreach (var key in TimeKeys.Where(key => times[key].Int == 0))
                times[key] = UnlockedMapTime;
        }
        SaveChallengeMap();
        FinishChallengeMap(Math.Max(GetFinishChallengeMapId(), lastMapId));
        SetUserAttr(progressAttrId, Math.Max(GetUserAttr(progressAttrId), lastMapId));
    }
}
