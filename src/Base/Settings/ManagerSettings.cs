/*
 * Holds the configured environment, versions and service paths, and works out which environment
 * name applies. GetDomain asks GetEnv for that name and puts it in place of the mark in the
 * domain. GetEnv derives it from the env field, or on a headless machine from the command line
 * alone.
 */
namespace Kiv;

using Hexmarch;

public enum GameEnv
{
    Develop,
    Test,
    Prod,
}

/// <summary>The environment that the game talks to, and the paths of the manager service.</summary>
public sealed class ManagerSettings
{
    public GameEnv env;
    public int csVersion = 1;
    public int resourceVersion = 1;
    public int campaignVersion = 1;

    /// <summary>A secret: never logged.</summary>
    public string authToken = "";
    public string domain = "";
    public string userToken = "";
    public string roomUrl = "";
    public string roomMap = "";
    public string dataUrl = "";
    public string userUrl = "";
    public string dataVersionUrl = "";
    public string dataDir = "";
    public string managerDataDir = "";
    public string dataFile = "";
    public string mapApi = "";
    public int taskGap;
    public int taskMin;
    public int taskMax;
    public string qqGroup = "";
    public string qqGroupKey = "";
    public string qqGroupCode = "";
    public string clientServerTokenUrl = "/system/service/authorize";
    public string clientServerNamespace = "quarn";
    public string trophyBeginUrl = "/system/trophy/begin";
    public string trophyEndUrl = "/system/trophy/end";

    /// <summary>A room host reads its environment from the command line: "-env=test" or "-env test".</summary>
    public string GetEnv()
    {
        if (!Machine.Headless)
        {
            // A value outside the enum gives "dev", which is a different name from the "develop"
            // of GameEnv.Develop.
            return env switch
            {
                GameEnv.Develop => "develop",
                GameEnv.Test => "test",
                GameEnv.Prod => "prod",
                _ => "dev",
            };
        }

        var arguments = Machine.CommandLine;
        for (var i = 0; i < arguments.Count; i++)
        {
            // The first match wins. A bare "-env=" gives an empty name.
            if (arguments[i].StartsWith("-env=", StringComparison.Ordinal))
                return arguments[i]["-env=".Length..];
            // The bounds check lets a trailing "-env" without a value fall through to "dev".
            if (arguments[i] == "-env" && i + 1 < arguments.Count)
                return arguments[i + 1];
        }
        return "dev";
    }

    /// <summary>
    /// With an empty name the domain is returned with its mark still in it.
    /// </summary>
    public string GetDomain() => GetEnv() is { Length: > 0 } name ? domain.Replace(GameEnvironment.Mark, name) : domain;
}
