namespace Kiv;

using Parameters = IReadOnlyDictionary<string, object?>;

/// <summary>An analytics provider. One that keeps no purchases or activities leaves those methods out.</summary>
public interface AnalyticsAdapt
{
    void Event(string type, Parameters param);

    void Purchase(string productId, float price, Parameters param) { }

    void Activity(string name, int step, string label, Parameters param) { }
}
