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
    public int csVersion = 1,
        resourceVersion = 1,
        campaignVersion = 1;

    /// <summary>A secret: it stands in no log.</summary>
    public string authToken = "";
    public string domain = "",
        userToken = "",
        roomUrl = "",
        roomMap = "",
        dataUrl = "",
        userUrl = "",
        dataVersionUrl = "",
        dataDir = "",
        managerDataDir = "",
        dataFile = "",
        mapApi = "";
    public int taskGap,
        taskMin,
        taskMax;
    public string qqGroup = "",
        qqGroupKey = "",
        qqGroupCode = "";
    public string clientServerTokenUrl = "/system/service/authorize";
    public string clientServerNamespace = "quarn";
    public string trophyBeginUrl = "/system/trophy/begin";
    public string trophyEndUrl = "/system/trophy/end";

    /// <summary>A room host is told its environment on the command line: "-env=test" or "-env test".</summary>
    public string GetEnv()
    {
        if (!Machine.Headless)
        {
            return env switch
            {
                GameEnv.Develop => "develop",
                GameEnv.Test => "test",
                GameEnv.Prod => "prod",
                _ => "dev",
            };
        }

        var words = Machine.CommandLine;
        for (var i = 0; i < words.Count; i++)
        {
            if (words[i].StartsWith("-env=", StringComparison.Ordinal))
                return words[i]["-env=".Length..];
            if (words[i] == "-env" && i + 1 < words.Count)
                return words[i + 1];
        }
        return "dev";
    }

    public string GetDomain() => GetEnv() is { Length: > 0 } name ? domain.Replace(GameEnvironment.Mark, name) : domain;
}
