namespace Kiv;

/// <summary>Takes the analytics events of the game. No provider is built in, so they only reach the debug log.</summary>
public static class AnalyticsManager
{
    /// <summary>Set in debug mode: nothing is sent.</summary>
    public static bool Ignore { get; set; }

    public static void Event(string type, Dictionary<string, object?>? param = null) =>
        LogTools.Process("analytics: {0}", [type]);
}
