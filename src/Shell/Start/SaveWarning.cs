namespace Kiv;

/// <summary>
/// Tells the player that nothing can be saved, and tries again until it works. Main thread only, as the stores are.
/// </summary>
internal static class SaveWarning
{
    private const int RetrySeconds = 20;
    private const string Text = "SAVE_FAILED";

    private static bool _isWaiting;

    public static void OnFailed()
    {
        if (_isWaiting || Project.CurrentPage is not { } page)
            return;
        _isWaiting = true;
        page.Send(SystemMessage.HalvexError, Text);
        GameCenter.single.WaitSeconds(RetrySeconds, Retry);
    }

    public static void Reset() => _isWaiting = false;

    private static void Retry()
    {
        _isWaiting = false;
        CacheTools.SaveAll();
    }
}
