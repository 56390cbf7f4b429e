namespace Kiv;

// Two optional files beside the program that developers start it with.

/// <summary>settings.json: another environment than the built-in one.</summary>
public sealed class EnvironmentSetting
{
    public string environment = "",
        gameLink = "",
        centerLink = "",
        protocol = "";
}

/// <summary>user_settings.json: the user to sign in. The token is a secret and stands in no log.</summary>
public sealed class UserSetting
{
    public string userName = "",
        token = "",
        userId = "";
}
