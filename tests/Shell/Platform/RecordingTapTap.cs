namespace Hexmarch.Tests;

using Kiv.TapTap;

/// <summary>A store kit with one player, Sam, who has 90 minutes of play time left.</summary>
public sealed class RecordingTapTap : ITapTapSdk
{
    private Action<int, string>? _compliance;
    private TapTapAccount? _account;

    public List<string> Calls { get; } = [];
    public Exception? LoginFailure { get; set; }
    public int Age { get; set; }

    /// <summary>Reports a result of the compliance check.</summary>
    public void Report(int code) => _compliance!(code, "");

    public void Start(TapTapOptions options) => Calls.Add("start " + options.ClientId);

    public Task<TapTapAccount> Login(string[] scopes) =>
        LoginFailure is null
            ? Task.FromResult(_account = new("secret", "o", "u", "Sam", Avatar: null))
            : Task.FromException<TapTapAccount>(LoginFailure);

    public Task<TapTapAccount?> GetCurrentAccount() => Task.FromResult(_account);

    public void Logout() => _account = null;

    public void RegisterCompliance(Action<int, string> callback)
    {
        Calls.Add("compliance");
        _compliance = callback;
    }

    public void StartCompliance(string userId) => Calls.Add("check " + userId);

    public void ExitCompliance() => Calls.Add("exit");

    public Task<int> GetAgeRange() => Task.FromResult(Age);

    public Task<int> GetRemainingTime() => Task.FromResult(90);

    public void LogEvent(string name, string json) => Calls.Add($"{name} {json}");

    public void SetEventUser(string? userId) => Calls.Add("user " + userId);

    public void OpenCommunityScene(string sceneId) => Calls.Add("scene " + sceneId);
}
