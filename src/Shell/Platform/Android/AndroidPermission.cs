namespace Kiv;

using Hexmarch;

public enum PermissionDefine
{
    _,
    ExternalStorageWrite,
}

public enum PermissionResult
{
    Ok,

    /// <summary>Final: the player is not asked again in this run.</summary>
    Refuse,

    /// <summary>Not granted at the first check.</summary>
    Try,

    /// <summary>Not granted at the second check.</summary>
    Again,
}

/// <summary>
/// Asks the player of a phone for permissions, one after the other, and reads the answer when the game resumes. A
/// desktop refuses at once. Main thread only.
/// </summary>
public sealed class AndroidPermission : PauseSystem
{
    public static readonly IReadOnlyDictionary<string, PermissionDefine> PermissionMap = new Dictionary<
        string,
        PermissionDefine
    >
    {
        ["android.permission.WRITE_EXTERNAL_STORAGE"] = PermissionDefine.ExternalStorageWrite,
    };

    private static readonly AndroidPermission single = new();
    private static readonly Dictionary<PermissionDefine, PermissionResult> ResultMap = [];
    private static readonly Dictionary<PermissionDefine, Action<PermissionResult>> CallbackMap = [];
    private static readonly Stack<PermissionDefine> stack = new();
    private static PermissionDefine currentDefine;
    private static bool waitFocus;

    public static PermissionDefine ToDefine(string permission) => PermissionMap[permission];

    public static string ToPermission(PermissionDefine define) =>
        PermissionMap.First(entry => entry.Value == define).Key;

    /// <summary>Each stored check without the permission goes one step from Try over Again to Refuse.</summary>
    /// <param name="inline">Leaves the stored result as it is.</param>
    public static PermissionResult Has(PermissionDefine define, bool inline)
    {
        PermissionResult? stored = ResultMap.TryGetValue(define, out var last) ? last : null;
        var result = stored switch
        {
            PermissionResult.Ok or PermissionResult.Refuse => last,
            _ when Plugins.Host is null => PermissionResult.Refuse,
            _ when Plugins.Host.HasPermission(ToPermission(define)) => PermissionResult.Ok,
            null => PermissionResult.Try,
            PermissionResult.Try => PermissionResult.Again,
            _ => PermissionResult.Refuse,
        };
        if (!inline)
            ResultMap[define] = result;
        return result;
    }

    /// <summary>Requests the permission when its turn comes. The callback hears the state at every resume until it is final.</summary>
    public static void BindCallback(PermissionDefine define, Action<PermissionResult> callback)
    {
        if (Plugins.Host is null)
        {
            callback(PermissionResult.Refuse);
            return;
        }
        PlatformLog.Info("permission callback:" + define);
        CallbackMap[define] = callback;
        if (currentDefine != PermissionDefine._)
            stack.Push(define);
        else
            Request(define);
    }

    /// <summary>Shows the system's question, but only after <see cref="Has"/> has stored Try or Again.</summary>
    public static void Request(PermissionDefine define)
    {
        PlatformLog.Info("permission request:" + define);
        var isOpen = ResultMap.GetValueOrDefault(define) is PermissionResult.Try or PermissionResult.Again;
        if (!isOpen || Plugins.Host is not { } host || host.HasPermission(ToPermission(define)))
            return;
        currentDefine = define;
        if (!waitFocus)
            GameCenter.single.RegisterPause(single);
        waitFocus = true;
        host.RequestPermission(ToPermission(define));
    }

    /// <summary>Goes on to the next permission that needs asking, or ends the series.</summary>
    public static void Next()
    {
        currentDefine = PermissionDefine._;
        while (currentDefine == PermissionDefine._ && stack.TryPop(out var waiting))
            Request(waiting);
        if (currentDefine != PermissionDefine._)
            return;
        waitFocus = false;
        GameCenter.single.UnRegisterPause(single);
    }

    public void OnPause() { }

    public void OnResume()
    {
        PlatformLog.Info("permission onResume:" + currentDefine);
        if (currentDefine == PermissionDefine._)
            return;
        var result = Has(currentDefine, inline: true);
        CallbackMap.GetValueOrDefault(currentDefine)?.Invoke(result);
        if (result is PermissionResult.Ok or PermissionResult.Refuse)
            Next();
    }

    internal static void Reset()
    {
        ResultMap.Clear();
        CallbackMap.Clear();
        stack.Clear();
        currentDefine = PermissionDefine._;
        waitFocus = false;
    }
}
