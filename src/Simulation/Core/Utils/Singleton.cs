namespace Core.Utils;

/// <summary>
/// The one instance of a type in the process, made when it is first asked for. Not for rules: matches would share it.
/// </summary>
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
            if (_instance is { } made)
                return made;
            lock (_lock)
                return _instance ??= new();
        }
    }

    public static void Destroy() => _instance = null;
}
