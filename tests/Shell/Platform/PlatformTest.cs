namespace Hexmarch.Tests;

using Kiv;
using Parameters = IReadOnlyDictionary<string, object?>;

/// <summary>The shell on a recording phone, with an analytics provider that writes down what it gets.</summary>
public abstract class PlatformTest : ShellTest
{
    protected PlatformTest()
    {
        Plugins.Host = Phone;
        AnalyticsManager.Init();
        AnalyticsManager.map[AnalyticsProvider.Engine] = Provider;
    }

    protected RecordingHost Phone { get; } = new();
    protected RecordingProvider Provider { get; } = new();

    public override void Dispose()
    {
        base.Dispose();
        Project.Shutdown();
        Plugins.Host = null;
    }

    protected sealed class RecordingProvider : AnalyticsAdapt
    {
        public List<string> Events { get; } = [];
        public Parameters? Last { get; private set; }

        public void Event(string type, Parameters param)
        {
            Events.Add(type);
            Last = param;
        }

        public void Activity(string name, int step, string label, Parameters param) =>
            Event($"{name} step {step} '{label}'", param);

        public void Purchase(string productId, float price, Parameters param) => Event("bought " + productId, param);
    }
}
