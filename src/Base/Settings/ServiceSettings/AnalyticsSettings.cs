namespace Kiv;

/// <summary>A provider gets no events when it is switched off here.</summary>
public sealed class AnalyticsSettings
{
    public bool engine = true;
    public bool tapDB = true;
    public bool ashWyrm = true;
}
