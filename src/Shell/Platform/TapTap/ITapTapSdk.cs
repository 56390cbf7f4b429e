namespace Kiv.TapTap;

/// <summary>What the game needs of the TapTap store kit. A phone's <see cref="IPluginHost"/> supplies it.</summary>
public interface ITapTapSdk
{
    void Start(TapTapOptions options);

    /// <summary>Throws <see cref="OperationCanceledException"/> when the player cancels.</summary>
    Task<TapTapAccount> Login(string[] scopes);

    Task<TapTapAccount?> GetCurrentAccount();

    void Logout();

    /// <summary>The callback gets result codes and messages of the compliance check, on any thread.</summary>
    void RegisterCompliance(Action<int, string> callback);

    void StartCompliance(string userId);

    void ExitCompliance();

    /// <summary>The lowest age of the player's age group.</summary>
    Task<int> GetAgeRange();

    Task<int> GetRemainingTime();

    void LogEvent(string name, string json);

    /// <param name="userId">Null for no user.</param>
    void SetEventUser(string? userId);

    void OpenCommunityScene(string sceneId);
}

/// <param name="IsChina">
/// The China region, in simplified Chinese, with the compliance check: age ranges and a button to switch accounts.
/// Otherwise the overseas region in the device's language.
/// </param>
public sealed record TapTapOptions(string ClientId, string ClientToken, string ClientPublicKey, bool IsChina);

/// <param name="AccessToken">The token as JSON text. A secret.</param>
public sealed record TapTapAccount(string AccessToken, string OpenId, string UnionId, string? Name, string? Avatar);
