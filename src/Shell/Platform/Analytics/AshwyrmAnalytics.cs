namespace Kiv;

using Hexmarch;
using Kiv.Ashwyrm;
using Parameters = IReadOnlyDictionary<string, object?>;

/// <summary>Reports to the account backend, which takes events of logged-in players only.</summary>
public sealed class AshwyrmAnalytics : AnalyticsAdapt
{
    public void Event(string type, Parameters param) => Analytics.ReportEvent(type, ToMeta(param));

    public void Activity(string name, int step, string label, Parameters param) =>
        Analytics.ReportActivity(name, step, label, ToMeta(param));

    /// <summary>Null without parameters. What is no number or flag becomes its text, an enum value its name.</summary>
    public static Json? ToMeta(Parameters? param)
    {
        if (param is not { Count: > 0 })
            return null;
        var meta = Json.Object();
        foreach (var (key, value) in param)
        {
            meta[key] = value switch
            {
                bool flag => flag,
                int number => number,
                long number => number,
                float number => number,
                double number => number,
                _ => value?.ToString() ?? "",
            };
        }
        return meta;
    }
}
