namespace Kiv;

using Hexmarch;

public sealed class AnalyticsSettings
{
    public bool engine = true;
    public bool tapDB = true;
    public bool ashWyrm = true;
}
