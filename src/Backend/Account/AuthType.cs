namespace Kiv;

/// <summary>How a platform's player logs in to the account backend.</summary>
public enum AuthType
{
    /// <summary>User name and password.</summary>
    _,

    /// <summary>Code and state of a web authorisation.</summary>
    Oauth,

    /// <summary>Open id and access token from a platform's app.</summary>
    AppOauth,

    /// <summary>The platform's record, sent whole.</summary>
    AppOfflineOauth,
}
