namespace project.game.request;

using Game.Managers;
using Hexmarch;
using Kiv.Ashwyrm;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using project.core.request;
using project.game.define;

/// <summary>
/// The account as the login, settings and profile screens see it: the profile plus the account backend.
/// </summary>
public sealed class GameCoreApi : ICoreApi
{
    private static GameSingleManager Profile => GameSingleManager.single;

    public object?[] Self() => Profile.Self();

    public void RegisterUserChange(Action<object?[]> callback) => Profile.RegisterUserChange(callback);

    public void RegisterUserGetReward(Action<object?[]> callback) => Profile.RegisterUserGetReward(callback);

    public void SaveUserAvatar(string avatar, Action<bool> callback) => Profile.SaveUserAvatar(avatar, callback);

    public void SaveUserName(string name, Action<bool> callback) => Profile.SaveUserName(name, callback);

    public void SaveUserCountry(string country, Action<bool> callback) => Profile.SaveUserCountry(country, callback);

    public void SaveUserTitle(int titleId, Action<bool> callback) => Profile.SaveUserTitle(titleId, callback);

    public void LoadUserData(Json data) => Profile.LoadUserData(data);

    public bool IsLogin() => Profile.IsLogin();

    public void Login() => Profile.Login(AuthConnect.player.Instance ?? Json.Missing);

    public void Logout()
    {
        ConnectManager.StopP2p();
        Profile.Logout();
    }

    public bool IsChange() => Profile.IsChange();

    public void SyncUserData(Action<bool>? callback) => Profile.SyncUserData(callback);

    public void SyncUserDataNow(Action<bool>? callback) => Profile.SyncUserDataNow(callback);

    public void GetLoginCode(Action<Json, string?> callback) => Auth.GetLoginCode(callback);

    public void GetFullUserData(Action<Json, string?> callback) => Auth.GetFullUserData(callback);

    public void UpdateUserData(Json data, Action<bool, string?> callback) => Auth.UpdateUserData(data, callback);

    /// <summary>Without an account nothing is sent and the callback is not called.</summary>
    public void ValidRedemptionCode(string code, Action<bool, string?> callback) =>
        RedemptionCode.Valid(
            code,
            (rewards, error) =>
            {
                // Two tries may be under way, and the servers hear of the first one's rewards a little later.
                if (error.Length == 0 && Profile.HasRedeemed(code))
                    error = "received";
                if (error.Length > 0)
                {
                    callback(false, RedemptionError(error));
                    return;
                }
                var changes = Profile.Track(() => Profile.Redeem(code, rewards));
                Profile.SyncUserDataNow();
                Economy.Report("redeemCode", changes, [code]);
                callback(true, "");
            }
        );

    /// <summary>Without an account nothing is sent and the callback is not called.</summary>
    public void AddEvent(string e, string id, Json mate, Action<bool> callback) =>
        Event.Trigger(e, id, mate, (_, error) => callback(error.Length == 0));

    public void GetCustomRecord(string no, Action<Json> callback) =>
        Map.GetCustomRecord(
            no,
            (record, error) =>
            {
                if (error.Length > 0)
                    PlatformLog.Error($"GetCustomRecord error: {error}");
                foreach (var battle in record["list"])
                    MapData.LimitSides(battle["record"]["meta"]);
                callback(error.Length > 0 ? Json.Object() : record);
            }
        );

    public bool IsGuideDone(string key) => Profile.IsGuideDone(key);

    public void SetGuideDone(string key)
    {
        Profile.SetGuideDone(key);
        Profile.SyncUserData();
    }

    public void SelectSingleMap(int id, Action<bool> callback) => GameRequest.SelectSingleMap(id, callback);

    private static string RedemptionError(string error) =>
        error switch
        {
            "not_found" => "兑换码错误",
            "received" => "兑换码已领取",
            _ => error,
        };
}
