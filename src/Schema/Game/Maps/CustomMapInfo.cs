namespace project.game.define;

using System.Globalization;
using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>
/// A workshop map. It arrives from the backend as an object and travels between room members in positional form.
/// </summary>
public static class CustomMapInfo
{
    public const string UI_KEY = "CustomMapInfo";
    public const string UI_LABEL = "自定义地图信息";
    public const string Key = "key";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "ID");
    public static readonly Field No = fields.String("map_no", "No");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Type = fields.String("type", "类型");
    public static readonly Field Category = fields.String("classes", "分类");
    public static readonly Field Data = fields.Struct("data", "数据", MapData.fields);
    public static readonly Field CollectNumber = fields.Int("collect_number", "收藏数");
    public static readonly Field LikeNumber = fields.Int("like_number", "点赞数");
    public static readonly Field StartNumber = fields.Int("start_number", "总对战数");
    public static readonly Field CurrentBattleNumber = fields.Int("current_battle_number", "当前挑战人数");
    public static readonly Field BattleNumber = fields.Int("battle_number", "挑战人数");
    public static readonly Field CurrentBattleSuccessNumber = fields.Int(
        "current_battle_success_number",
        "当前挑战通过人数"
    );
    public static readonly Field BattleSuccessNumber = fields.Int("battle_success_number", "挑战通过人数");
    public static readonly Field CreateTime = fields.Int("create_time", "创建时间");
    public static readonly Field UpdateTime = fields.Int("update_time", "更新时间");
    public static readonly Field User = fields.Struct("user", "用户", OtherUser.fields);
    public static readonly Field OpenRatio = fields.Float("openRatio", "通关比例");
    public static readonly Field Result = fields.Int("score", "结果");
    public static readonly Field Collect = fields.Boolean("collect", "收藏");
    public static readonly Field Like = fields.Boolean("like", "点赞");
    public static readonly Field Follow = fields.Boolean("follow", "订阅");
    public static readonly Field Feedback = fields.Boolean("feedback", "反馈");
    public static readonly Field RankKey = fields.String("rankKey", "排行key");
    public static readonly Field Tags = fields.List("tags", "标签", Field.Int);
    public static readonly Field Version = fields.String("app_version", "app版本");
    public static readonly Field VersionTime = fields.String("version_time", "版本时间");
    public static readonly Field Title = fields.String("title", "标题").AllowNull();

    /// <summary>For the page only: the players' average, from 1 to 5; 0 without any.</summary>
    public static readonly Field Rating = fields.Float("rating", "评分").Ignore();

    /// <summary>Normalises a record from the backend in place. It never fails, and a second call changes nothing.</summary>
    public static void Refresh(Json obj)
    {
        if (!obj.IsObject)
            return;

        obj[OpenRatio] = WinPercentage(obj[CurrentBattleSuccessNumber], obj[CurrentBattleNumber]);
        if (!obj[Type].Exists || obj[Type].Text == "")
            obj[Type] = "battle";

        if (obj[Category].Text is not ("stage" or "battle"))
            obj[Category] = "stage";

        obj[CreateTime] = ToSeconds(obj[CreateTime]);
        obj[UpdateTime] = ToSeconds(obj[UpdateTime]);
        obj[VersionTime] = ToSeconds(obj[VersionTime]);
        obj[RankKey] = $"custom-{obj[No].Text}";
        MapData.LimitSides(obj[Data]);
        ResetFirstSide(obj[Data][MapData.PlayerList][0]);
    }

    private static double WinPercentage(Json wins, Json battles) =>
        wins.Int == 0 || battles.Int == 0 ? 0 : Math.Round(wins.Float / battles.Float, 2) * 100.0;

    /// <summary>A date as seconds since 1970. Seconds stay as they are, and what is no date is 0.</summary>
    private static int ToSeconds(Json date)
    {
        if (date.IsNumber || int.TryParse(date.Text, CultureInfo.InvariantCulture, out _))
            return date.Int;

        // A date that names its zone must not be moved into the zone of this device.
        var isDate = DateTime.TryParse(
            date.Text,
            CultureInfo.InvariantCulture,
            DateTimeStyles.AdjustToUniversal,
            out var time
        );
        return isDate ? DateTools.GetTime(time) : 0;
    }

    /// <summary>The first side is the player's own, whatever the author has set for it.</summary>
    private static void ResetFirstSide(Json side)
    {
        if (!side.IsObject)
            return;

        var settings = side.ObjectAt(MapPlayerInfo.Data);
        settings[MapPlayerData.AiMode] = "easy";
        settings[MapPlayerData.Difficulty] = 0;
        settings[MapPlayerData.CharacterId] = 1;
    }
}
