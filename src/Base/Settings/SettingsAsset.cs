namespace Hexmarch;

/// <summary>Loads built-in settings. A missing record is reported and replaced by its defaults.</summary>
public static class SettingsAsset
{
    /// <param name="report">Receives the message about a missing record; the error log by default.</param>
    public static T Load<T>(Action<string>? report = null)
        where T : class, new()
    {
        if (BuiltIn.Load<T>(typeof(T).Name) is { } found)
            return found;
        (report ?? PlatformLog.Error)($"{typeof(T).Name} is not exist (Resources)");
        return new();
    }
}
