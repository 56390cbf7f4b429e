namespace project.core.request;

using Hexmarch;

/// <summary>
/// What the account screens need of the signed-in player; the game's profile implements it. Callbacks come on the main
/// thread. An error text is empty on success, and any other text or none means failure.
/// </summary>
public interface ICoreApi
{
    /// <summary>The signed-in player as a positional <c>UserInfo</c>.</summary>
    object?[] Self();

    /// <summary>Sets the one receiver that gets <see cref="Self"/> after every change.</summary>
    void RegisterUserChange(Action<object?[]> callback);

    /// <summary>Sets the one receiver of granted rewards, each a positional <c>ShowDataInfo</c>.</summary>
    void RegisterUserGetReward(Action<object?[]> callback);
    void SaveUserAvatar(string avatar, Action<bool> callback);
    void SaveUserName(string name, Action<bool> callback);
    void SaveUserCountry(string country, Action<bool> callback);
    void SaveUserTitle(int titleId, Action<bool> callback);

    /// <summary>Takes the profile snapshot that the backend keeps into the local profile.</summary>
    void LoadUserData(Json data);
    bool IsLogin();

    /// <summary>Marks the player as signed in; follows <see cref="LoadUserData"/>.</summary>
    void Login();
    void Logout();

    /// <summary>Queues the profile for upload.</summary>
    void SyncUserData(Action<bool>? callback);

    /// <summary>Uploads the profile at once.</summary>
    void SyncUserDataNow(Action<bool>? callback);
    void GetLoginCode(Action<Json, string?> callback);

    /// <summary>Redeems a code and grants its rewards. The error text is the message for the player.</summary>
    void ValidRedemptionCode(string code, Action<bool, string?> callback);
    void AddEvent(string e, string id, Json mate, Action<bool> callback);

    /// <summary>The record of a workshop map; an empty object on failure.</summary>
    void GetCustomRecord(string no, Action<Json> callback);
    bool IsGuideDone(string key);
    void SetGuideDone(string key);

    /// <summary>Makes that lesson the current map.</summary>
    void SelectSingleMap(int id, Action<bool> callback);
    void GetFullUserData(Action<Json, string?> callback);
    void UpdateUserData(Json data, Action<bool, string?> callback);
}
