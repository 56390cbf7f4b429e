namespace Game.Managers;

/// <summary>The keys of the profile in the player store. Saved profiles depend on them: never rename one.</summary>
internal static class StoreKey
{
    public const string CharacterMap = "single-characterMap";
    public const string HeroMap = "single-heroMap";
    public const string ChallengeMapMap = "single-challengeMapMap";
    public const string EndlessMapMap = "single-endlessMapMap";
    public const string BuildConfig = "single-buildConfig";
    public const string CharacterSkin = "single-characterSkin";
    public const string StrengthenMap = "single-strengthenMap";
    public const string ItemMap = "single-itemMap";
    public const string TitleList = "single-titleList";
    public const string Title = "single-title";
    public const string UserName = "single-userName";
    public const string Avatar = "single-avatar";
    public const string Country = "single-country";
    public const string Character = "single-character";
    public const string MapType = "single-selectMapType";
    public const string MapMode = "single-selectMapMode";
    public const string GuideFlags = "single-guideFinish";
    public const string FinishedLessons = "single-guideFinished";
    public const string OldStrengthenList = "single-strengthen-buy";
    public const string AchievementScore = "single-achievement-score";
    public const string GiftCodes = "single-giftCodes";
    public const string OrderBookDiamonds = "single-orderBook-diamonds";
    public const string OrderBookKnown = "single-orderBook-known";
    public const string FinishedChallengeMap = "single-challengeMap-finish";
    public const string FinishedNewTasks = "single-newTask-finish";
    public const string FinishedDailyTasks = "single-dailyTask-finish";
    public const string DailyTaskTime = "single-dailyTask-Time";
    public const string FinishedAchievements = "single-achievement-finish";
    public const string ChangeTime = "single-change-time";
    public const string LogTime = "single-log-time";
    public const string Changes = "single-changes";

    /// <summary>Those of them that the server is known to have had.</summary>
    public const string StoredChanges = "single-storedChanges";
    public const string Expirable = "single-expirable";
    public const string Presets = "single-preSelectPresets";
    public const string Difficulty = "single-difficulty";
    public const string SingleMap = "single-singleMap";
    public const string ChallengeMap = "single-challengeMap";
    public const string EndlessMap = "single-EndlessMap";
    public const string MatchMap = "single-matchMap";
    public const string MatchZip = "single-matchZip";
    public const string LocalMaps = "local-createMaps";
    public const string LocalMap = "local-createMap";
    public const string Records = "local-records";
    public const string Record = "local-selectRecord";
    public const string CustomMap = "customMap";
    public const string RoomInfo = "roomInfo";
    public const string MatchInfo = "matchInfo";

    public static string Attr(int id) => $"single-attr-{id}";

    public static string Custom(int id) => $"single-custom-{id}";
}

/// <summary>Attributes of the player, characters and heroes: keys of the table "relationGroup".</summary>
public static class ProfileAttr
{
    public const string Gold = "gold";
    public const string Diamonds = "crystal";
    public const string Xp = "xp";
    public const string Level = "level";
    public const string Trophy = "trophy";
    public const string MapSlots = "customMapNum";
    public const string CampaignProgress = "singleBattle";
    public const string Championships = "championAll";
    public const string AchievementScore = "achievementScore";
}

/// <summary>The counters that tasks and achievements ask for: keys of the table "custom".</summary>
public static class ProfileCounter
{
    public const string DailyLogin = "dailyLogin";
    public const string DailyWin = "dailyWin";

    /// <summary>Wins in the campaign.</summary>
    public const string SingleClear = "singleClear";

    /// <summary>Wins on endless maps.</summary>
    public const string ChallengeClear = "challengeClear";
    public const string HardMode = "hardMode";
    public const string NightmareMode = "nightmareMode";
    public const string MapPlay = "mapPlay";

    /// <summary>Maps that were published.</summary>
    public const string MapCreate = "mapCreate";
    public const string OnlinePlay = "onlinePlay";
    public const string OnlineWin = "onlineWin";
    public const string MatchPlay = "matchPlay";
    public const string CharacterUnlock = "characterUnlock";
    public const string BuyCharacter = "buyCharacter";
    public const string BuyHero = "buyHero";
    public const string LevelUpCharacter = "levelUpCharacter";
    public const string LevelUpHero = "levelUpHero";
    public const string SwitchCharacter = "switchCharacter";
    public const string SwitchCharacterSkin = "switchCharacterSkin";
    public const string BuyCharacterSkin = "buyCharacterSkin";
    public const string BuyBuildStrengthen = "buyBuildStrengthen";
    public const string SwitchBuildStrengthen = "switchBuildStrengthen";
    public const string NewGuide = "newGuide";
}

/// <summary>The kinds of tasks, as the tables and the servers name them.</summary>
public static class TaskKind
{
    public const string Beginner = "new";
    public const string Daily = "daily";
}

/// <summary>Why the profile refuses something. Each is also the key of its translation.</summary>
internal static class Refusal
{
    public const string None = "";
    public const string NoGold = "金币不足";
    public const string NoDiamonds = "DIAMOND_INSUFFICIENT";
    public const string NoResources = "资源不足";
    public const string AlreadyBought = "重复购买";
    public const string NotOwned = "尚未拥有";
    public const string MaxLevel = "已满级";
    public const string NoMapPrice = "未配置地图消耗";
    public const string UnknownCharacter = "角色不存在";
    public const string UnknownHero = "英雄不存在";
    public const string UnknownItem = "道具不存在";
    public const string UnknownAchievement = "成就不存在";
    public const string UnknownMap = "地图不存在";
    public const string TaskNotDone = "任务状态错误";
    public const string ConditionNotMet = "条件未达成";
    public const string NotWonOnNormal = "需要通关普通难度";
    public const string NotWonOnHard = "需要通关困难难度";
    public const string AlreadyClaimed = "重复领取错误";
    public const string UploadFailed = "地图上传失败";
    public const string DownloadFailed = "地图载入失败";
    public const string DamagedProfile = "存档已损坏，原数据已另存";
    public const string RestoredProfile = "PROFILE_RESTORED";
    public const string PlayedElsewhere = "PROFILE_PLAYED_ELSEWHERE";
    public const string DamagedMap = "地图文件已损坏，原文件已另存";
    public const string DamagedRecord = "回放文件已损坏，原文件已另存";
}
