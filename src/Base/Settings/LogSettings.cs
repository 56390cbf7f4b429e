namespace Kiv;

/// <summary>Which levels of the log are written.</summary>
public sealed class LogSettings
{
    public bool process;
    public bool data;
    public bool info;
    public bool action;
    public bool warn;
    public bool error;
}
