namespace project.core.component;

using Hexmarch;
using Kiv;

// The badge counts on a page's buttons. "message-friend-12" also counts towards "message-friend" and "message".
public sealed partial class GuideComponent
{
    /// <summary>The badges of new friends and of new requests.</summary>
    public const string FriendsBadge = "friend-all",
        RequestsBadge = "friend-apply";

    /// <summary>In the player's store, followed by a badge's key: when that badge has last changed.</summary>
    private const string ChangeTimePrefix = "Guide-Badge-";

    private static readonly string[] DailyBadges = ["exchange", "raffle", "sign"];

    /// <summary>Clear, Add and Reduce carry the badge's key; Set and Init carry "key" and "value".</summary>
    public static class Message
    {
        public static readonly SystemValue Clear = SystemValue.Gain;
        public static readonly SystemValue Add = SystemValue.Gain;
        public static readonly SystemValue Reduce = SystemValue.Gain;
        public static readonly SystemValue Set = SystemValue.Gain;
        public static readonly SystemValue Init = SystemValue.Gain;
    }

    public int GetBadge(string key) => state[BADGE][key].Int;

    public void AddBadge(string key) => AddToBadge(key, 1);

    public void ReduceBadge(string key)
    {
        if (GetBadge(key) > 0)
            AddToBadge(key, -1);
    }

    public void SetBadge(string key, int num) => AddToBadge(key, num - GetBadge(key));

    public void ClearBadge(string key) => SetBadge(key, 0);

    /// <summary>Sets this badge alone, and does not count as a change.</summary>
    public void InitBadge(string key, int num)
    {
        state[BADGE][key] = num;
        Page.RefreshChildUI(REFRESH_BADGE);
    }

    /// <summary>Sets this badge alone.</summary>
    public void ChangeBadge(string key, int num)
    {
        InitBadge(key, num);
        CacheTools.SetVal(ChangeTimePrefix + key, DateTools.GetNowTime(), player: true);
    }

    /// <summary>Raises the daily badges, unless they have been changed today.</summary>
    public void InitData()
    {
        foreach (var key in DailyBadges)
        {
            if (!DateTools.IsToday(CacheTools.GetVal(ChangeTimePrefix + key, 0, player: true)))
                InitBadge(key, 1);
        }
    }

    private void InitBadgeMessages()
    {
        Page.Receive(Message.Clear, (string key) => ClearBadge(key));
        Page.Receive(Message.Add, (string key) => AddBadge(key));
        Page.Receive(Message.Reduce, (string key) => ReduceBadge(key));
        Page.Receive(Message.Set, (Json badge) => SetBadge(badge["key"].Text, badge["value"].Int));
        Page.Receive(Message.Init, (Json badge) => InitBadge(badge["key"].Text, badge["value"].Int));
    }

    private void AddToBadge(string key, int amount)
    {
        using var batch = CacheTools.BatchPlayer();
        foreach (var badge in ParentsOf(key).Append(key))
            ChangeBadge(badge, GetBadge(badge) + amount);
    }

    private static string[] ParentsOf(string key) =>
        key.Split('-') switch
        {
            [var first, _] => [first],
            [var first, var second, _] => [first, $"{first}-{second}"],
            _ => [],
        };
}
