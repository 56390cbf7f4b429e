namespace Kiv;

using Hexmarch;

public static partial class Project
{
    /// <summary>
    /// Waits for a backend request, then lets <paramref name="format"/> read the reply and call back on the main
    /// thread.
    /// </summary>
    /// <param name="format"><c>Api.AutoResult</c>, <c>Api.AutoListResult</c> or <c>Api.AutoFlagResult</c>.</param>
    public static void Api<T>(Task<Json> task, Action<Json, Action<T, string>> format, Action<T, string> callback) =>
        ProjectUpdateManager.single.Queue.Enqueue(async () => format(await task, callback));
}
