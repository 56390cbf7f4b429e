namespace Game.Managers;

using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// The player's profile: everything owned, won and chosen. It lives in the player store and is loaded at each login by
/// <see cref="LoadUserData"/>. The screens change it through <c>GameRequest</c>. Main thread only.
/// <para>An operation that can be refused answers the text for the player, empty when it worked. An operation that
/// changes several values writes them in one batch, so a crash leaves all of them or none.</para>
/// </summary>
public sealed partial class GameSingleManager : GameManager
{
    public static readonly GameSingleManager single = new();

    private const int StartGold = 9999;
    private const int StartGoldOnTestChannel = 99999;
    private const int StartMapSlots = 10;
    private const int FirstCharacter = 0;
    private const int FirstHero = 1;

    // In-memory copies of the store's objects. A change to one lasts once its Save method has run.
    public Json characterMap = Json.Object();
    public Json heroMap = Json.Object();
    public Json challengeMapMap = Json.Object();
    public Json endlessMapMap = Json.Object();
    public Json buildConfig = Json.Object();
    public Json characterSkin = Json.Object();
    public Json strengthenMap = Json.Object();
    public Json itemMap = Json.Object();

    /// <summary>The experience at which each account level ends.</summary>
    public int[] expList = [];

    private static GameCoreManager Tables => GameCoreManager.single;

    public void OnInit()
    {
        PaymentTools.Held = Held;
        UpdateQueueManager.single.Stored = copy => Remember(StoreKey.StoredChanges, AsObject(copy[Changes]));
    }

    public Task OnUpdate() => Task.CompletedTask;

    public void OnDestroy()
    {
        PaymentTools.Held = null;
        UpdateQueueManager.single.Stored = null;
        _notice = null;
    }

    /// <summary>
    /// Loads the profile from the player store, creates or repairs it, and starts a new day when one has begun.
    /// </summary>
    public void InitData()
    {
        using var change = Change(isOwn: false);
        challengeMapMap = ReadObject(StoreKey.ChallengeMapMap);
        endlessMapMap = ReadObject(StoreKey.EndlessMapMap);
        buildConfig = ReadObject(StoreKey.BuildConfig);
        characterMap = ReadObject(StoreKey.CharacterMap);
        characterSkin = ReadObject(StoreKey.CharacterSkin);
        strengthenMap = ReadObject(StoreKey.StrengthenMap);
        heroMap = ReadObject(StoreKey.HeroMap);
        itemMap = ReadObject(StoreKey.ItemMap);

        if (PlayerCache.TakeWasDamaged())
            ReportDamagedProfile(characterMap.Count == 0 ? Refusal.DamagedProfile : Refusal.RestoredProfile);
        // The list of maps is in there.
        if (DataCache.TakeWasDamaged())
            ReportDamagedProfile(Refusal.RestoredProfile);
        if (characterMap.Count == 0)
            StartNewProfile();
        else
            FixData();

        if (!LoadLevelThresholds())
            return;
        CheckLevel();
        InitUserDaily();
    }

    public void SaveCharacter() => Write(StoreKey.CharacterMap, characterMap);

    /// <summary>The gold that heroes cost follows the account to another device, so they are uploaded too.</summary>
    public void SaveHero()
    {
        Write(StoreKey.HeroMap, heroMap);
        UpdateQueueManager.single.QueueUpdate(StoreKey.HeroMap, heroMap);
    }

    public void SaveChallengeMap() => Write(StoreKey.ChallengeMapMap, challengeMapMap);

    public void SaveEndlessMap() => Write(StoreKey.EndlessMapMap, endlessMapMap);

    public void SaveBuildConfig() => Write(StoreKey.BuildConfig, buildConfig);

    public void SaveCharacterSkin() => Write(StoreKey.CharacterSkin, characterSkin);

    public void SaveStrengthenMap() => Write(StoreKey.StrengthenMap, strengthenMap);

    public void SaveItemMap() => Write(StoreKey.ItemMap, itemMap);

    /// <summary>Derives the account level from the experience, which stops at the last threshold.</summary>
    public void CheckLevel()
    {
        using var change = Change();
        var xp = GetUserAttr(ProfileAttr.Xp);
        var next = Array.FindIndex(expList, threshold => xp < threshold);
        SetUserAttr(ProfileAttr.Level, next < 0 ? expList.Length : next + 1);
        if (expList is [.., var last] && xp > last)
            SetUserAttr(ProfileAttr.Xp, last);
    }

    /// <summary>
    /// Begins a new day (UTC) once it has come, with new daily tasks. First it pays for those that were reached and not
    /// claimed; the menu shows these rewards with <see cref="TakePaidRewards"/>.
    /// </summary>
    public void InitUserDaily()
    {
        var lastDay = GetDailyTaskTime();
        if (DateTools.IsToday(lastDay))
            return;
        using var change = Change(isOwn: false);
        if (lastDay != 0)
        {
            var rewards = ClaimReached(TaskKind.Daily);
            HandleResult(rewards);
            _paidRewards.AddRange(rewards);
        }
        SetDailyTaskTime(DateTools.GetNowTime());
        ClearDailyTaskIds();
        foreach (var counter in UserCustomTools.GetAll().Where(counter => counter.daily))
            SetUserCustom(counter.value, 0);
        SetUserCustom(ProfileCounter.DailyLogin, 1);
    }

    private void StartNewProfile()
    {
        GiveFirstCharacter();
        GiveFirstHero();
        SetUserAttr(ProfileAttr.Gold, Project.Channel.channel == "Test" ? StartGoldOnTestChannel : StartGold);
        SetUserAttr(ProfileAttr.MapSlots, StartMapSlots);
        SetUserCustom(ProfileCounter.CharacterUnlock, 1);
    }

    private void GiveFirstCharacter()
    {
        AddCharacter(FirstCharacter, GetCharacterDefaultData());
        SaveCharacter();
    }

    private void GiveFirstHero()
    {
        AddHero(FirstHero, GetHeroDefaultData());

        // Not uploaded: it would replace the heroes that the account has on another device.
        Write(StoreKey.HeroMap, heroMap);
    }

    private bool LoadLevelThresholds()
    {
        if (Tables.GetConfig() is not { } config)
        {
            PlatformLog.Error(
                "[GameSingleManager] InitData: GetConfig() == null — config 表未注册（检查 Resources/config.bytes 是否存在 + GameDefineModule 是否加载到 'config' 资源）"
            );
            return false;
        }
        if (config.AccountXP is null)
        {
            PlatformLog.Error(
                "[GameSingleManager] InitData: config.AccountXP == null — config 表里缺 'account_xp' 行（Config.FromData switch 没命中）"
            );
            return false;
        }
        expList = TableValue.IntList(config.AccountXP);
        return true;
    }
}
