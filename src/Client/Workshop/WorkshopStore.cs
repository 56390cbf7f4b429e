namespace project.game.page;

using Hexmarch;
using Kiv;

/// <summary>
/// What the workshop keeps in the device's store, so that the player comes back from a battle or the editor to the
/// lists, the author and the map that they left.
/// </summary>
public static class WorkshopStore
{
    public const string Tab = "GetCustomType";
    public const string StageList = "GetStageList";
    public const string StageKind = "GetStageType";
    public const string MapType = "GetMapType";
    public const string BattleList = "GetBattleList";
    public const string BattleKind = "GetBattleType";
    public const string CollectList = "GetCollectList";
    public const string FollowList = "GetFollowList";
    public const string PublishedList = "GetOnlineList";
    public const string ChosenMap = "GetCustomInfo";
    public const string Author = "GetUserDetail";

    public static string Text(string key, string fallback) => CacheTools.GetVal(key, fallback, player: false);

    public static Json Object(string key) => CacheTools.GetObjVal(key, "{}", player: false);

    public static Json List(string key) => CacheTools.GetArrVal(key, "[]", player: false);

    public static void Write(string key, string text) => CacheTools.SetVal(key, text, player: false);
}
