/*
 * Declares the layout of a map author's page: the author, their maps, and the counts shown beside
 * them.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A map author and their maps.</summary>
public static class UserDetail
{
    public const string UI_KEY = "UserDetail";
    public const string UI_LABEL = "用户详情";

    public static readonly FieldList fields = new();
    public static readonly Field User = fields.Struct("user", "用户", OtherUser.fields);
    public static readonly Field List = fields.List("list", "地图列表", CustomMapInfo.fields);
    public static readonly Field Collect = fields.Int("collect", "收藏");
    public static readonly Field Like = fields.Int("like", "点赞");
    public static readonly Field Map = fields.Int("map", "地图");
    public static readonly Field Follow = fields.Boolean("follow", "订阅");

    /// <summary>
    /// Overwrites the map count with the length of the list: three maps give 3. It does not run by
    /// itself, so call it after changing the list.
    /// </summary>
    public static void Refresh(Json obj) => obj[Map] = obj[List].Count;
}
