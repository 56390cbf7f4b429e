namespace Kiv;

/// <summary>Status 200 is success, and only then does the message hold the user's data.</summary>
public delegate void AuthDelegate(SocialPlatform platform, int stCode, Dictionary<string, string> message);

/// <summary>Status 200 is success; 0 means that the platform was not reached.</summary>
public delegate void StatusDelegate(SocialPlatform platform, int stCode, string errorMsg);

/// <summary>A social platform that is served without the phone's social plug-in. What it lacks is answered "no support".</summary>
public abstract class PlatformAuth(SocialPlatform platform)
{
    public SocialPlatform Platform => platform;

    /// <summary>Answers without asking the player.</summary>
    public abstract void IsAuthorized(AuthDelegate callback);

    public abstract void Authorize(AuthDelegate callback);

    public abstract void Logout(Action<SocialPlatform>? callback);

    /// <summary>Verifies the player's real name.</summary>
    public virtual void Real(StatusDelegate callback) => Refuse(callback);

    public virtual void SubmitLeaderboard(string key, int value, StatusDelegate callback) => Refuse(callback);

    public virtual void AddAchievement(string key, int value, StatusDelegate callback) => Refuse(callback);

    private void Refuse(StatusDelegate callback) => callback(platform, 0, SocialManager.NotSupported);
}
