/*
 * Stands in for the account behind the facade, with answers that a test sets through User and
 * Error. The two Register methods keep the callback they are given, so that a test can raise the
 * event itself by invoking UserChanged or Rewarded. Callbacks are called at once, before the
 * method returns.
 */
namespace Hexmarch.Tests;

using project.core.request;

/// <summary>The part of a profile that the account facade converts or checks. It only forwards the rest.</summary>
public sealed class FakeAccount : ICoreApi
{
    public object?[] User { get; set; } = [];
    /// <summary>
    /// The empty text means success and is the starting value. Null is not equal to it, so
    /// ValidRedemptionCode reports false for null as well as for a message.
    /// </summary>
    public string? Error { get; set; } = "";
    public Action<object?[]>? UserChanged { get; private set; }
    public Action<object?[]>? Rewarded { get; private set; }

    public object?[] Self() => User;

    public void RegisterUserChange(Action<object?[]> callback) => UserChanged = callback;

    public void RegisterUserGetReward(Action<object?[]> callback) => Rewarded = callback;

    /// <summary>
    /// The code is passed even when Error is set, so the caller has to look at the error to notice
    /// a failure.
    /// </summary>
    public void GetLoginCode(Action<Json, string?> callback) => callback("1234", Error);

    public void ValidRedemptionCode(string code, Action<bool, string?> callback) => callback(Error == "", Error);

    /// <summary>
    /// This and the members below throw, so a test that reaches one by accident fails instead of
    /// passing on a made-up answer.
    /// </summary>
    public void SaveUserAvatar(string avatar, Action<bool> callback) => throw new NotSupportedException();

    public void SaveUserName(string name, Action<bool> callback) => throw new NotSupportedException();

    public void SaveUserCountry(string country, Action<bool> callback) => throw new NotSupportedException();

    public void SaveUserTitle(int titleId, Action<bool> callback) => throw new NotSupportedException();

    public void LoadUserData(Json data) => throw new NotSupportedException();

    public bool IsLogin() => throw new NotSupportedException();

    public void Login() => throw new NotSupportedException();

    public void Logout() => throw new NotSupportedException();

    public void SyncUserData(Action<bool>? callback) => throw new NotSupportedException();

    public void SyncUserDataNow(Action<bool>? callback) => throw new NotSupportedException();

    public void AddEvent(string e, string id, Json mate, Action<bool> callback) => throw new NotSupportedException();

    public void GetCustomRecord(string no, Action<Json> callback) => throw new NotSupportedException();

    public bool IsGuideDone(string key) => throw new NotSupportedException();

    public void SetGuideDone(string key) => throw new NotSupportedException();

    public void SelectSingleMap(int id, Action<bool> callback) => throw new NotSupportedException();

    public void GetFullUserData(Action<Json, string?> callback) => throw new NotSupportedException();

    public void UpdateUserData(Json data, Action<bool, string?> callback) => throw new NotSupportedException();
}
