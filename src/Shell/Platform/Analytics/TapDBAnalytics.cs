namespace Kiv;

/// <summary>Reports to the analytics service of the TapTap store.</summary>
public sealed class TapDBAnalytics : AnalyticsAdapt
{
    public void Event(string type, IReadOnlyDictionary<string, object?> param) => TapTap.TapTap.Event(type, param);
}
