namespace Kiv;

// Two optional files in the data folder.

/// <summary>settings.json: overrides the built-in environment.</summary>
public sealed class EnvironmentSetting
{
    public string environment = "";
    public string gameLink = "";
    public string centerLink = "";
    public string protocol = "";
}

/// <summary>user_settings.json: the user to sign in. The token is a secret and is never logged.</summary>
public sealed class UserSetting
{
    public string userName = "";
    public string token = "";
    public string userId = "";
}
