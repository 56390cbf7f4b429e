/*
 * Describes the signed-in player, the player's counters and the benefits of account levels.
 * CoreRequest.Self parses the positional profile with UserInfo.fields and stores the result as
 * relation data. The nested UserExtend record publishes five counter maps on the way, and these
 * feed the current amounts that costs and requirements compare against. AccountLevel stands apart:
 * it is the row schema of the accountLevel table, and PickSupplies gives its supply effects fields
 * of their own.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>The signed-in player.</summary>
public static class UserInfo
{
    public const string UI_KEY = "UserInfo";
    public const string UI_LABEL = "用户结构";

    public static readonly FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field ShowId = fields.String("showId", "展示Id");
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field NickName = fields.String("nickName", "昵称").Sample("用户名");
    public static readonly Field Avatar = fields.String("avatar", "头像").Sample("b_06");
    public static readonly Field Country = fields.String("country", "国家");
    /// <summary>
    /// Holds the id of a title, not its text; titleRef uses it to find the row.
    /// </summary>
    public static readonly Field Title = fields.Int("title", "称号");
    /// <summary>
    /// Parsing the player also parses this record and so publishes its maps. FinishNew reads
    /// singleNo from it: 3 is still false, 4 is true.
    /// </summary>
    public static readonly Field Extend = fields.Struct("extend", "扩展", UserExtend.fields);
    public static readonly Field LastTime = fields.String("lastTime", "最后登录时间");
    public static readonly Field TitleRef = fields
        .Struct("titleRef", "称号信息", TitleData.fields)
        .Row(TitleData.type, Title);
    /// <summary>
    /// The row is the same for every player, since the key is fixed and not taken from the record.
    /// It comes from the config data that CoreRequest.Config stores, so that has to be loaded
    /// first.
    /// </summary>
    public static readonly Field XpInfo = fields
        .Struct("xpInfo", "xp信息", ConfigData.XPFields)
        .FixedRow(ConfigData.type, ConfigData.accountXPKey);
    public static readonly Field Trophy = fields.Int("trophy", "总奖杯").Ignore();
    public static readonly Field TrophyRank = fields.Int("trophyRank", "总奖杯榜名次").Ignore();

    /// <summary>The player has got past the first three lessons.</summary>
    public static readonly Field FinishNew = fields
        .Boolean("finishNew", "完成新手")
        .Computed(record => record[Extend][UserExtend.SingleNo].Int > 3);
}

/// <summary>
/// The player's counters and progress. Parsing it replaces the relation data that costs and requirements read.
/// </summary>
public static class UserExtend
{
    public const string UI_KEY = "UserExtend";
    public const string UI_LABEL = "用户扩展";
    /// <summary>
    /// None of these seven keys has a field in the schema below.
    /// </summary>
    public const string Notice = "notice";
    public const string Identity = "identity";
    public const string Legion = "legion";
    public const string Manager = "manager";
    public const string ManagerInfo = "managerInfo";
    public const string SingleInfo = "singleInfo";
    public const string ChallengeInfo = "challengeInfo";

    public static readonly FieldList fields = new();
    /// <summary>
    /// Each of the five maps holds whole numbers by key and is published under a relation type.
    /// That type is a separate name from the field key: the map "data", for instance, goes out as
    /// RelationData.USER.
    /// </summary>
    public static readonly Field Sciences = fields.Map("sciences", "科技", Field.Int).Publish(RelationData.SCIENCES);
    public static readonly Field Data = fields.Map("data", "数据", Field.Int).Publish(RelationData.USER);
    public static readonly Field Total = fields.Map("total", "统计", Field.Int).Publish(RelationData.TOTAL);
    public static readonly Field Props = fields.Map("props", "道具", Field.Int).Publish(RelationData.PROP);
    public static readonly Field Custom = fields.Map("custom", "自定义", Field.Int).Publish(RelationData.CUSTOM);
    public static readonly Field SingleNo = fields.Int("singleNo", "SingleNo");
    public static readonly Field ChallengeNo = fields.Int("challengeNo", "ChallengeNo");
    public static readonly Field Difficulty = fields.Int("difficulty", "难度");
    public static readonly Field Position = fields.String("position", "Position");
}

/// <summary>What an account level gives.</summary>
public static class AccountLevel
{
    public const string UI_KEY = "AccountLevel";
    public const string UI_LABEL = "账号等级信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Level = fields.Int("level", "当前等级");
    /// <summary>
    /// PickSupplies runs once the list is parsed, as it needs the attribute and content of each
    /// effect.
    /// </summary>
    public static readonly Field Effect = fields
        .List("effect", "升级效果", ShowAttrTextInfo.fields)
        .After(PickSupplies);
    /// <summary>
    /// Filled by PickSupplies, like the two fields after it. A level without the matching effect
    /// leaves it unset.
    /// </summary>
    public static readonly Field GoldSupplyHourly = fields
        .Struct("goldSupplyHourly", "每小时金币收益", ShowAttrTextInfo.fields)
        .Ignore();
    public static readonly Field CrystalSupplyHourly = fields
        .Struct("crystalSupplyHourly", "每小时钻石收益", ShowAttrTextInfo.fields)
        .Ignore();
    public static readonly Field CrystalSupplyDaily = fields
        .Struct("crystalSupplyDaily", "每天钻石收益", ShowAttrTextInfo.fields)
        .Ignore();

    /// <summary>Stores each supply effect under its own key as well, and puts its sprite before its amount.</summary>
    private static void PickSupplies(Json level, Json effects)
    {
        // If two effects have the same supply attribute, the later one takes the field. Effects
        // with other attributes stay as they are.
        foreach (var effect in effects)
        {
            (Field Key, string Sprite)? supply = effect[ShowAttrTextInfo.Attr].Text switch
            {
                "language:goldSupplyHourly" => (GoldSupplyHourly, "gold"),
                "language:crystalSupplyHourly" => (CrystalSupplyHourly, "crystal"),
                "language:crystalSupplyDaily" => (CrystalSupplyDaily, "crystal"),
                _ => null,
            };
            // The pattern matches only when the switch found a supply, because a null tuple has no
            // parts to take.
            if (supply is var (key, sprite))
            {
                level[key] = effect;
                // A content of "120" becomes the text for the sprite, a comma and 120. The
                // attribute stays unchanged, so a second pass over the same effects would add the
                // sprite again.
                effect[ShowAttrTextInfo.Content] =
                    $"{ReplaceTools.Get(sprite)},{effect[ShowAttrTextInfo.Content].Text}";
            }
        }
    }
}
