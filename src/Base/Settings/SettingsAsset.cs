namespace Hexmarch;

/// <summary>
/// Finds the settings that come with the program. A missing record is reported, and its defaults take its place.
/// </summary>
public static class SettingsAsset
{
    /// <param name="report">Where to say that the record is missing; the plain log's errors when left out.</param>
    public static T Load<T>(Action<string>? report = null)
        where T : class, new()
    {
        if (BuiltIn.Load<T>(typeof(T).Name) is { } found)
            return found;
        (report ?? PlatformLog.Error)($"{typeof(T).Name} is not exist (Resources)");
        return new();
    }
}
