/*
 * Declares the layout of one side of a match, which MapData.PlayerList repeats for the sides of a
 * map. A side is split into three nested records: who plays it, how it is set up, and how it
 * fares. Their field lists are part of the exchanged record, so the rule that positions and types
 * must stay holds for the nested classes as well. A field put between two others would shift those
 * after it, and members with different builds would then read each other's values wrongly.
 */
namespace project.game.define;

using Kiv;

/// <summary>One side of a map or match. Room members exchange it, so positions and types must stay.</summary>
public static class MapPlayerInfo
{
    public const string UI_KEY = "MapPlayerInfo";
    public const string UI_LABEL = "地图玩家信息";

    public static readonly FieldList fields = new();
    public static readonly Field Identity = fields.Int("identity", "身份");
    public static readonly Field IsUser = fields.Boolean("isUser", "是用户");
    /// <summary>
    /// MapData.LimitSides reaches through this field to clean the name, so that step depends on the
    /// user staying nested here.
    /// </summary>
    public static readonly Field User = fields.Struct("user", "用户信息", MapPlayerUser.fields);
    public static readonly Field Data = fields.Struct("data", "数据", MapPlayerData.fields);
    public static readonly Field Detail = fields.Struct("detail", "信息", MapPlayerDetail.fields);
    /// <summary>
    /// This flag and the two after it describe the side's standing in a room and are marked Ignore,
    /// unlike the fields above.
    /// </summary>
    public static readonly Field IsMaster = fields.Boolean("isMaster", "是房主").Ignore();
    public static readonly Field IsReady = fields.Boolean("isReady", "已经准备").Ignore();
    public static readonly Field IsSelf = fields.Boolean("isSelf", "是自己").Ignore();
}

/// <summary>The person who plays a side, and their loadout.</summary>
public static class MapPlayerUser
{
    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.String("id", "ID");
    /// <summary>
    /// May come from another player. MapData.LimitSides cleans it and holds it to
    /// ForeignText.LongestName; a record that has not passed through there can carry a name of
    /// arbitrary length.
    /// </summary>
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field CharacterId = fields.Int("characterId", "角色id");
    public static readonly Field CharacterLevel = fields.Int("characterLevel", "角色等级");
    public static readonly Field CharacterSkin = fields.Int("characterSkin", "角色皮肤");
    public static readonly Field BuildConfig = fields.Map("buildConfig", "建筑配置", Field.Int);
    public static readonly Field HeroList = fields.List("heroList", "英雄列表", Field.String);
    /// <summary>
    /// From here on null is a permitted value, so a reader has to tell a missing avatar, title or
    /// trophy count from an empty text or 0.
    /// </summary>
    public static readonly Field Avatar = fields.String("avatar", "头像").AllowNull();
    public static readonly Field Title = fields.Int("title", "称号").AllowNull();
    public static readonly Field Trophy = fields.Int("trophy", "奖杯").AllowNull();
}

/// <summary>A side's settings.</summary>
public static class MapPlayerData
{
    public static readonly FieldList fields = new();
    public static readonly Field AiMode = fields.String("aiMode", "难度");
    /// <summary>
    /// Also present in MapPlayerUser under the same key. The two are separate values in separate
    /// records, and nothing here keeps them equal.
    /// </summary>
    public static readonly Field CharacterId = fields.Int("characterId", "角色id");
    public static readonly Field Group = fields.Int("group", "队伍");
    public static readonly Field Difficulty = fields.Int("difficulty", "强度");
}

/// <summary>A side's statistics. The running match fills the first six; the settlement adds the rest.</summary>
public static class MapPlayerDetail
{
    public static readonly FieldList fields = new();
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Number = fields.Int("number", "兵力");
    public static readonly Field Build = fields.Int("build", "建筑");
    public static readonly Field TalentList = fields.List("talentList", "天赋列表", TalentInfo.fields);
    public static readonly Field ItemList = fields.List("itemList", "道具列表", ItemInfo.fields);
    /// <summary>
    /// The last of the six that the running match fills. A field inserted above it would break that
    /// split as well as the positions.
    /// </summary>
    public static readonly Field Position = fields.String("position", "基地");
    /// <summary>
    /// The settlement's part starts here. Until the match is settled, these values say nothing
    /// about its outcome.
    /// </summary>
    public static readonly Field Result = fields.Int("result", "结果");
    public static readonly Field Die = fields.Boolean("die", "阵亡");
    public static readonly Field DieTime = fields.Int("dieTime", "阵亡时间");
    public static readonly Field Rank = fields.Int("rank", "排名");
    /// <summary>
    /// Not the same as Build: that one is kept during the match, this one is added by the
    /// settlement, and MaxBuildCount is a third value.
    /// </summary>
    public static readonly Field BuildCount = fields.Int("buildCount", "建筑数");
    public static readonly Field TotalCaptured = fields.Int("totalCaptured", "占领数");
    public static readonly Field TotalLost = fields.Int("totalLost", "失守数");
    public static readonly Field TotalKills = fields.Int("totalKills", "击杀数");
    public static readonly Field TotalAttacks = fields.Int("totalAttacks", "攻击量");
    public static readonly Field TotalDefends = fields.Int("totalDefends", "防御量");
    public static readonly Field MaxBuildCount = fields.Int("maxBuildCount", "最多建筑");
    public static readonly Field TroopCount = fields.Int("troopCount", "兵力数");
    public static readonly Field Score = fields.Int("score", "积分");
    public static readonly Field RankScore = fields.Int("rankScore", "排名分");
    public static readonly Field TotalBattleWins = fields.Int("totalBattleWins", "战斗胜场");
    public static readonly Field BonusTags = fields.List("bonusTags", "额外标签", Field.String);
    public static readonly Field BonusScore = fields.Int("bonusScore", "额外得分");
    /// <summary>
    /// By its label a change in trophies, while MapPlayerUser.Trophy is the player's own count. The
    /// shared key "trophy" makes the two easy to mix up.
    /// </summary>
    public static readonly Field Trophy = fields.Int("trophy", "奖杯变化");
}
