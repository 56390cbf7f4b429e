namespace project.game.request;

using Hexmarch;
using Kiv;
using project.game.define;

// The choice of the next match, the progress on the game's maps, and the player's own maps.
public sealed partial class GameRequest
{
    /// <summary>A lesson's row of the table "mapSingle"; null when there is none.</summary>
    public static Json? GetSingleMapInfo(int id) =>
        Define.GetRefererData("mapSingle", $"{id}") is { IsObject: true } row ? row : null;

    public static void SelectSingleMap(int id, Action<bool> callback)
    {
        Profile.SelectSingleMap(id);
        Profile.SetSingleMapInfo(GetSingleMapInfo(id));
        callback(true);
    }

    public static void SelectDifficulty(int difficulty, Action<bool> callback) =>
        Apply(() => Profile.SetDifficulty(difficulty), callback);

    public static void SelectMatchMap(int id, Action<bool> callback) =>
        Apply(() => Profile.SelectMatchMap(id), callback);

    public static void SelectMatchMap(int id, string? zipId, Action<bool> callback) =>
        Apply(() => Profile.SelectMatchMap(id, zipId), callback);

    public static void SelectChallengeMap(int id, Action<bool> callback) =>
        Apply(() => Profile.SelectChallengeMap(id), callback);

    public static void SelectChallengeMap(int id, string mode, Action<bool> callback) =>
        Apply(() => Profile.SelectChallengeMap(id, mode), callback);

    public static void SelectEndlessMap(int id, Action<bool> callback) =>
        Apply(() => Profile.SelectEndlessMap(id), callback);

    public static void SelectLocalMap(int id, Action<bool> callback) =>
        Apply(() => Profile.SelectLocalMap(id), callback);

    public static void SelectCastleMap(int id, Action<bool> callback) =>
        Apply(() => Profile.SelectCastleMap(id), callback);

    public static void SelectCustomMap(Json obj, Action<bool> callback) =>
        Apply(() => Profile.SelectCustomMap(obj), callback);

    public static void SelectRoomInfo(Json obj, Action<bool> callback) =>
        Apply(() => Profile.SelectRoomInfo(obj), callback);

    public static void GetSelectCustom(Action<Json> callback) => callback(Profile.GetSelectCustomMap());

    /// <summary>By map id, the best times on the campaign maps that are won.</summary>
    public static void ChallengeMaps(Action<Json> callback) =>
        callback(Define.Map(Profile.ChallengeMaps(), times => Define.Parse(ChallengeMapInfo.fields, times)));

    /// <summary>By map id and version, the bests on endless maps.</summary>
    public static void EndlessMaps(Action<Json> callback) =>
        callback(Define.Map(Profile.EndlessMaps(), bests => Define.Map(bests, Field.Int)));

    public static void ClearEndlessMap(int id, string version, Action<bool> callback) =>
        Apply(() => Profile.ClearEndlessMap(id, version), callback);

    public static void GetLocalList(Action<Json> callback) => callback(Profile.GetLocalMaps());

    /// <summary>The callback gets <see cref="Json.Missing"/> for an unknown id.</summary>
    public static void GetLocal(int id, Action<Json> callback) => callback(Profile.GetLocalMap(id) ?? Json.Missing);

    public static void GetCastleMaps(Action<Json> callback) => callback(Profile.GetCastleMaps());

    public static void CreateLocalMap(Action<Json> callback) => callback(Profile.CreateLocalMap());

    public static void CreateCastleMap(Action<Json> callback) => callback(Profile.CreateCastleMap());

    public static void CopyLocalMap(int id, Action<bool> callback) =>
        Profile.CopyLocalMap(id, error => Answer(error, callback));

    public static void CopyCustomMap(Json obj, Action<Json> callback, bool keepsDraft = true) =>
        callback(Profile.CopyCustomMap(obj, keepsDraft));

    public static void SaveLocalMap(Json obj, Action<bool> callback) =>
        Apply(() => Profile.SaveLocalMap(obj), callback);

    public static void DeleteLocalMap(int id, Action<bool> callback) => Apply(() => Profile.DelLocalMap(id), callback);

    public static void BuyMapSlot(int count, Action<bool> callback) =>
        Trade("buyMapSlot", [], () => Profile.BuyMapSlot(count), callback);
}
