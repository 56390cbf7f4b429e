namespace Kiv.Steam;

/// <summary>The Steam login of a build without the Steam kit: it knows no player.</summary>
public sealed class User() : PlatformAuth(SocialPlatform.Steam)
{
    private static readonly User instance = new();

    public static User Auth() => instance;

    public override void IsAuthorized(AuthDelegate callback) => callback(Platform, 0, []);

    public override void Authorize(AuthDelegate callback) => callback(Platform, 0, []);

    public override void Logout(Action<SocialPlatform>? callback) => callback?.Invoke(Platform);
}
