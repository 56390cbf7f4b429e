/*
 * Declares the layouts of the co-operative and versus map tables, of a short map row, and of the
 * player's best result on a map. The two tables share their leading fields and differ in what
 * follows: co-operative rows carry texts, a countdown, rewards and a status, versus rows a number
 * of teams and rewards by rank. The short row repeats a subset of these keys with the same types,
 * so a full row can be read through it. The classes are tied by their keys and not by inheritance,
 * so a shared key has to be changed in each class that declares it.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>The short form of a map row.</summary>
public static class MapBaseInfo
{
    public const string UI_KEY = "MapBaseInfo";
    public const string UI_LABEL = "基础地图信息";

    public static readonly FieldList fields = new();
    /// <summary>
    /// The same key and type as in the full tables, which lets one Field read the id from a row of
    /// either kind. Ids are not unique across tables; Mode is needed to tell two rows with the same
    /// id apart.
    /// </summary>
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Require = fields.List("require", "达成条件", CompareDataRelationReachInfo.fields);
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Unit = fields.Int("unit", "单位数");
    public static readonly Field Base = fields.Boolean("base", "基地");
    /// <summary>
    /// A row without a mode counts as co-operative. A short row made from a campaign, endless or
    /// versus row must therefore carry its mode along, or it is taken for a co-operative map.
    /// </summary>
    public static readonly Field Mode = fields.Int("mode", "模式").Default((int)MapMode.Pve);
}

/// <summary>A row of the table of co-operative maps.</summary>
public static class MapPVEInfo
{
    public const string UI_KEY = "MapPVEInfo";
    public const string UI_LABEL = "PVE地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field No = fields.Int("no", "编号");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Require = fields.List("require", "达成条件", CompareDataRelationReachInfo.fields);
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Unit = fields.Int("unit", "单位数");
    public static readonly Field Recommend = fields.Int("recommend", "推荐等级");
    public static readonly Field CountDown = fields.Int("countDown", "倒计时");
    public static readonly Field SuccessText = fields.String("successText", "成功文本");
    public static readonly Field FailText = fields.String("failText", "失败文本");
    public static readonly Field Features = fields.List("features", "功能列表", MapFeatureInfo.fields);
    public static readonly Field Base = fields.Boolean("base", "基地");
    public static readonly Field Reward = fields.List("reward", "奖励", ShowDataInfo.fields);
    /// <summary>
    /// Kept apart from Reward although the elements have the same layout, so code that shows or
    /// grants rewards has to read both lists.
    /// </summary>
    public static readonly Field RandomReward = fields.List("random_reward", "随机奖励", ShowDataInfo.fields);
    public static readonly Field Mode = fields.Int("mode", "模式").Default((int)MapMode.Pve);
    public static readonly Field Open = fields.String("open", "打开").Ignore();
    /// <summary>
    /// Holds a whole MapStatus record. The reference makes the runtime initialise MapStatus first,
    /// so it may stand below this class; MapStatus names no other layout, so no cycle can arise.
    /// </summary>
    public static readonly Field Status = fields.Struct("status", "状态", MapStatus.fields).Ignore();
}

/// <summary>A row of the table of maps for players against players.</summary>
public static class MapPVPInfo
{
    public const string UI_KEY = "MapPVPInfo";
    public const string UI_LABEL = "PVP地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field No = fields.Int("no", "编号");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Require = fields.List("require", "达成条件", CompareDataRelationReachInfo.fields);
    public static readonly Field People = fields.Int("people", "人数");
    public static readonly Field Unit = fields.Int("unit", "单位数");
    /// <summary>
    /// The number of teams, a value of its own beside People: four people in two teams are 2 here
    /// and 4 there. Nothing here checks that the one divides the other.
    /// </summary>
    public static readonly Field Team = fields.Int("team", "队伍数");
    public static readonly Field Base = fields.Boolean("base", "基地");
    public static readonly Field CardList = fields.String("cardList", "卡牌列表").Ignore();
    /// <summary>
    /// A map of lists, not a list: a key leads to the rewards that belong to it. Code written for
    /// the flat Reward lists of the other tables has to pick an entry first.
    /// </summary>
    public static readonly Field RankReward = fields.MapList("rankReward", "排行奖励", ShowDataInfo.fields);
    public static readonly Field Features = fields.List("features", "功能列表", MapFeatureInfo.fields);
    /// <summary>
    /// The key is "init_config" as in the campaign table, while lessons and endless maps use
    /// "initConfig".
    /// </summary>
    public static readonly Field InitConfig = fields.String("init_config", "初始化配置").Ignore();
    public static readonly Field Mode = fields.Int("mode", "模式").Default((int)MapMode.Pvp);
}

/// <summary>The player's best result on a map.</summary>
public static class MapStatus
{
    public const string UI_KEY = "MapStatus";
    public const string UI_LABEL = "地图信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "地图id");
    public static readonly Field Star = fields.Int("star", "星级");
    public static readonly Field Score = fields.Int("score", "分数");
    /// <summary>
    /// Time and First are separate moments: a better result may move this one, while First belongs
    /// to the first result. Code that saves a new best has to leave First alone.
    /// </summary>
    public static readonly Field Time = fields.Timestamp("time", "最好成绩时间");
    public static readonly Field First = fields.Timestamp("first", "首次时间");
}
