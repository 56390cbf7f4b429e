namespace project.game.component;

using Kiv;

/// <summary>A member of a team.</summary>
public static class TeamPlayer
{
    public const string UI_KEY = "TeamInfo";
    public const string UI_LABEL = "Team用户结构";

    public static readonly FieldList fields = new();
    public static readonly Field UserId = fields.String("userId", "用户Id");
    public static readonly Field ShowId = fields.String("showId", "展示Id");
    public static readonly Field NickName = fields.String("nickName", "昵称");
    public static readonly Field Avatar = fields.String("avatar", "头像");
    public static readonly Field Title = fields.String("title", "称号");
    public static readonly Field LastTime = fields.String("lastTime", "最后登录时间");
    public static readonly Field Online = fields.Boolean("online", "在线");
    public static readonly Field IsReady = fields.Boolean("isReady", "准备");
    public static readonly Field IsMaster = fields.Boolean("isMaster", "队长");
}

/// <summary>The settings of a team. The last two are worked out on each device, and do not travel.</summary>
public static class TeamData
{
    public const string UI_KEY = "TeamData";
    public const string UI_LABEL = "组队信息";

    public static readonly FieldList fields = new();
    public static readonly Field Mode = fields.Int("mode", "地图模式");
    public static readonly Field MapId = fields.Int("mapId", "地图id");
    public static readonly Field Recruit = fields.Boolean("recruit", "招募状态");
    public static readonly Field Match = fields.Boolean("match", "匹配状态");
    public static readonly Field Ok = fields.Boolean("ok", "Ok").Ignore();
    public static readonly Field Solo = fields.Boolean("solo", "Solo").Ignore();
}
