/*
 * Relays application events to objects that implement the small interfaces here or subscribe to
 * the events directly. ListenToApp runs when the component is created and attaches the When
 * methods to App; they filter what arrives and raise the matching event, until StopListening
 * detaches them on destruction. Resume and focus notices share one start-up counter.
 */
namespace Kiv;

using Hexmarch.Engine;

public interface PauseSystem
{
    void OnPause();
    void OnResume();
}

public interface FocusSystem
{
    void OnFocus();
}

public interface QuitSystem
{
    void OnQuit();
}

public interface DeepLinkSystem
{
    void OnDeepLink(Uri uri);
}

/// <summary>
/// Forwards application events: focus, pause, links, quit. Handlers may be added and removed from any thread.
/// </summary>
public sealed partial class GameCenter
{
    /// <summary>The focus event and the resume event that are raised at start-up are not forwarded.</summary>
    private const int StartNotices = 2;
    private int initApp;

    public event Action? OnPauseEvent,
        OnResumeEvent,
        OnFocusEvent,
        OnQuitEvent;
    public event Action<Uri>? OnDeepLinkEvent;

    public void RegisterPause(PauseSystem system)
    {
        OnPauseEvent += system.OnPause;
        OnResumeEvent += system.OnResume;
    }

    /// <summary>
    /// Delegates match by target and method, so pass the same object that was registered; one call
    /// undoes one registration.
    /// </summary>
    public void UnRegisterPause(PauseSystem system)
    {
        OnPauseEvent -= system.OnPause;
        OnResumeEvent -= system.OnResume;
    }

    public void RegisterFocus(FocusSystem system) => OnFocusEvent += system.OnFocus;

    public void UnRegisterFocus(FocusSystem system) => OnFocusEvent -= system.OnFocus;

    public void RegisterQuit(QuitSystem system) => OnQuitEvent += system.OnQuit;

    public void RegisterDeepLink(DeepLinkSystem system) => OnDeepLinkEvent += system.OnDeepLink;

    /// <summary>Handles a deep link into the game. A malformed URL is ignored.</summary>
    public void OnDeepLinkActivated(string url)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out var uri))
            OnDeepLinkEvent?.Invoke(uri);
    }

    private void ListenToApp()
    {
        App.Paused += WhenPaused;
        App.FocusChanged += WhenFocusChanged;
        App.Quitting += WhenQuitting;
        if (App.StartLink.Length > 0)
            OnDeepLinkActivated(App.StartLink);
    }

    private void StopListening()
    {
        App.Paused -= WhenPaused;
        App.FocusChanged -= WhenFocusChanged;
        App.Quitting -= WhenQuitting;
    }

    private void WhenPaused(bool isPaused)
    {
        if (isPaused)
            OnPauseEvent?.Invoke();
        else if (!IsStartNotice())
            OnResumeEvent?.Invoke();
    }

    private void WhenFocusChanged(bool isFocused)
    {
        // Losing focus is not forwarded, and the order of the test keeps it from using up a start
        // notice.
        if (isFocused && !IsStartNotice())
            OnFocusEvent?.Invoke();
    }

    private void WhenQuitting()
    {
        // Saved before the handlers run, so one that throws cannot prevent it.
        KeepWindowSize();
        OnQuitEvent?.Invoke();
    }

    /// <summary>
    /// True for the first two calls, which raise initApp to 1 and 2; from the third on, the left
    /// test fails and counting stops.
    /// </summary>
    private bool IsStartNotice() => initApp < StartNotices && ++initApp > 0;
}
