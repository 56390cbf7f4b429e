/*
 * Checks two things about the shared player profile: who is told when it changes, and what the
 * turn of a day does to it. The first test runs one named action from a table and counts the calls
 * of the registered listener and the growth of the saved change counts. The second sets a date,
 * wins battles, and moves the start of the daily tasks back by a day to stand for midnight. Both
 * work on the player whom the base class has logged in.
 */
namespace Hexmarch.Tests.Profile;

using Game.Defines;
using Game.Managers;
using Kiv;

/// <summary>Who hears of a change of the profile, and what midnight does to it.</summary>
public sealed class ProfileChangeTests : ProfileTest
{
    private const int Day = 24 * 3600;

    /// <summary>
    /// Attribute data must be constant, so a test row names its action by a key of this table. The
    /// actions are stored as delegates and run only when the test calls them, after the base class
    /// has made the profile.
    /// </summary>
    private static readonly Dictionary<string, Action> Changes = new()
    {
        ["a skin is put on"] = () => Profile.SwitchCharacterSkin("marshal", 0),
        ["a map is published"] = () => Profile.AddUserCustom(ProfileCounter.MapCreate),
        ["places for maps are bought"] = () => Profile.BuyMapSlot(1),
        ["a workshop map is won"] = () => Profile.Success(new CustomMap(), 60),
        ["a room's battle ends"] = () => Profile.Success(new RoomMap(), 60),
        ["a campaign map is won"] = () => Profile.Win(CampaignMap(1), 60),
        ["several tasks are claimed"] = () => Profile.ReceiveTask(TaskKind.Daily),
        ["a battle's rewards are given"] = () => Profile.HandleResultTrack([Profile.GetResult(ProfileAttr.Xp, 500)]),
        ["a hero gets another trick"] = () => Profile.SelectHeroItem(1, "active", 21),
        ["a lesson is finished"] = () => Profile.FinishGuide(1),
        ["a plan is loaded"] = () => Profile.SetCurrentPreset(Profile.GetCurrentPreset()),
        ["the order book is read"] = () => Profile.ApplyOrderBook(5, []),
        ["a day begins"] = BeginNextDay,
        ["a map is chosen"] = () => Profile.SelectChallengeMap(1, AiModes.Hard),
    };

    /// <summary>Other devices take over what was done here, but each of them begins a day and reads the order book itself.</summary>
    [Theory]
    [InlineData("a skin is put on")]
    [InlineData("a map is published")]
    [InlineData("places for maps are bought")]
    [InlineData("a workshop map is won")]
    [InlineData("a room's battle ends")]
    [InlineData("a campaign map is won")]
    [InlineData("several tasks are claimed")]
    [InlineData("a battle's rewards are given")]
    [InlineData("a hero gets another trick")]
    [InlineData("a lesson is finished")]
    [InlineData("a plan is loaded")]
    [InlineData("the order book is read", 1, 0)]
    [InlineData("a day begins", 1, 0)]
    [InlineData("a map is chosen", 0, 0)]
    public void TheScreensHearOfEachChangeOnceAndWhenItIsOnTheDisk(string change, int told = 1, int counted = 1)
    {
        // The login may have counted changes already, so only the growth from here on is compared.
        var before = CountedChanges();
        var stored = new List<string>();
        // The listener keeps the bytes of the store as they are at the moment it is told.
        Profile.RegisterUserChange(_ => stored.Add(ReadStore()));

        Changes[change]();

        Assert.Equal(told, stored.Count);
        // Equal bytes mean that the store was written before the listener was called and not again
        // afterwards. With no call the list is empty and this passes.
        Assert.All(stored, store => Assert.Equal(ReadStore(), store));
        Assert.Equal(counted, CountedChanges() - before);

        static int CountedChanges() => Profile.GetSaveUserData()["changes"].Sum(count => count.Int);
        static string ReadStore() => Convert.ToHexString(System.IO.File.ReadAllBytes(StoreFile));
    }

    /// <summary>From 2038 on the times are negative.</summary>
    [Theory]
    [InlineData(2028)]
    [InlineData(2039)]
    public void MidnightPaysWhatWasReachedAndTheNextWinCountsForTheNewDay(int year)
    {
        using var day = new Noon(new(year, 1, 1));
        // The base constructor logged in before the date was set, so the day is begun again under
        // the chosen year.
        Profile.InitUserDaily();
        // Empties the list of paid rewards, so that the four counted below come from midnight
        // alone.
        Profile.TakePaidRewards();
        for (var win = 0; win < 3; win++)
            Profile.Win(CampaignMap(1), 60);
        Profile.ReceiveTask(TaskKind.Daily, 1);
        // Task 1 has just been claimed and is in the current gold already. Tasks 2 and 3 are
        // reached but unclaimed, so midnight owes exactly these two.
        var gold = Gold + Prices.DailyTask(2) + Prices.DailyTask(3);

        // The battle began yesterday.
        Profile.SetDailyTaskTime(DateTools.GetNowTime() - Day);
        Profile.Win(CampaignMap(1), 60);

        Assert.Equal(gold, Gold);
        // Three wins belong to the old day and the fourth to the new one, so the counter reads 1
        // and not 4 or 0.
        Assert.Equal(1, Profile.GetUserCustom(ProfileCounter.DailyWin));
        Assert.Empty(Profile.GetFinishDailyTask());

        // The menu shows it once, when it has opened.
        Assert.Equal(4, Profile.TakePaidRewards().Length);
        Assert.Empty(Profile.TakePaidRewards());

        // The new day has a single win, which leaves task 3 unpaid when the next login finds that
        // day over.
        Profile.SetDailyTaskTime(DateTools.GetNowTime() - Day);
        LogIn();
        Assert.Equal(gold + Prices.DailyTask(1) + Prices.DailyTask(2), Gold);
    }

    private static void BeginNextDay()
    {
        // Sets the stored start of the day 86400 seconds back, so that InitUserDaily finds a new
        // day.
        CacheTools.SetVal("single-dailyTask-Time", DateTools.GetNowTime() - Day, player: true);
        Profile.InitUserDaily();
    }
}
