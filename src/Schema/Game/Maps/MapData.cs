namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>
/// A map's sides and rules; in the same shape, the settlement of a finished match. Room members exchange it, so
/// positions and types must stay.
/// </summary>
public static class MapData
{
    public const string UI_KEY = "MapData";
    public const string UI_LABEL = "地图信息";
    public const string Self = "self";

    public static readonly FieldList fields = new();
    public static readonly Field StatusShow = fields.Boolean("statusShow", "状态显示");
    public static readonly Field ViewShow = fields.Boolean("viewShow", "视野显示");
    public static readonly Field Infinite = fields.Boolean("infinite", "无限兵力");
    public static readonly Field Seed = fields.Int("seed", "随机种子");
    public static readonly Field PlayerList = fields.List("playerList", "玩家列表", MapPlayerInfo.fields);
    public static readonly Field GameTime = fields.Int("gameTime", "游戏时间");
    public static readonly Field Target = fields.String("target", "目标").AllowNull();
    public static readonly Field OpenItem = fields.Boolean("openItem", "打开道具").AllowNull();
    public static readonly Field CardList = fields.String("cardList", "天赋列表").AllowNull();
    public static readonly Field InstallList = fields.String("installList", "徽章列表").AllowNull();
    public static readonly Field UseList = fields.String("useList", "道具列表").AllowNull();
    public static readonly Field MapConfig = fields.Struct("mapConfig", "匹配规则", MapConfigData.fields);

    /// <summary>
    /// Another player has written the record, and pages show something for each side: a text in place of the sides, or names
    /// of a hundred lines, would bury the maps and battles of others.
    /// </summary>
    public static void LimitSides(Json data)
    {
        if (!data[PlayerList].Exists)
            return;
        data[PlayerList] = Json.List(data[PlayerList].Where(side => side.IsObject).Take(MapArchive.MaxSeats));
        var users = data[PlayerList].Select(side => side[MapPlayerInfo.User]);
        foreach (var user in users.Where(user => user[MapPlayerUser.Name].Exists))
            user[MapPlayerUser.Name] = ForeignText.Clean(user[MapPlayerUser.Name].Text, ForeignText.LongestName);
    }
}

/// <summary>The rules of a match. Rules that are not listed here are lost when a room record is compacted.</summary>
public static class MapConfigData
{
    public const string UI_KEY = "MapConfigData";
    public const string UI_LABEL = "匹配规则";

    public static readonly FieldList fields = new();
    public static readonly Field ItemDisabled = fields.Boolean("itemDisabled", "禁用道具");
    public static readonly Field BadgeDisabled = fields.Boolean("badgeDisabled", "禁用徽章");
    public static readonly Field GoldDisabled = fields.Boolean("goldDisabled", "禁用金币");
    public static readonly Field CardDisabled = fields.Boolean("cardDisabled", "禁用天赋");
    public static readonly Field SkillDisabled = fields.Boolean("skillDisabled", "禁用技能");
    public static readonly Field ItemCardMode = fields.Boolean("itemCardMode", "道具转卡牌");
    public static readonly Field TeamMode = fields.Boolean("teamMode", "组队模式");
    public static readonly Field TimeOut = fields.Int("timeOut", "倒计时(ms)");

    /// <summary>"elimination", "buildCount", "targetCapture" or "score".</summary>
    public static readonly Field RankRule = fields.String("rankRule", "排名规则");

    /// <summary>Null stands for 1. Read as 0, it would take all experience out of the match.</summary>
    public static readonly Field ExpMultiplier = fields.Float("expMultiplier", "经验倍率").AllowNull();
}
