namespace Core.Utils;

/// <summary>A process-wide instance, created on first use. Not for rules: matches would share it.</summary>
public static class Singleton<T>
    where T : class, new()
{
    private static readonly Lock _lock = new();
    private static volatile T? _instance;

    public static bool HasInstance => _instance is not null;

    public static T Instance
    {
        get
        {
            if (_instance is { } existing)
                return existing;
            lock (_lock)
                return _instance ??= new();
        }
    }

    public static void Destroy() => _instance = null;
}
