namespace Kiv;

/// <summary>A provider gets events only when it is switched on here.</summary>
public sealed class AnalyticsSettings
{
    public bool engine;
    public bool tapDB;
    public bool ashWyrm;
}
