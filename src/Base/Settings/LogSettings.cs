namespace Kiv;

/// <summary>Which levels of the log are written.</summary>
public sealed class LogSettings
{
    public bool process,
        data,
        info,
        action,
        warn,
        error;
}
