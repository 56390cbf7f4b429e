namespace project.core.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// Owns the documents of one scene: it scales their panel, gives them their style sheets, and creates and finds the
/// views. Pages reach their scene's main view with <see cref="Get{T}"/>.
/// </summary>
public sealed partial class ViewRoot : Component
{
    public const int LongPressMs = 300;

    /// <summary>A pointer that has moved no further than this still counts as held still.</summary>
    public const float LongPressMoveThreshold = 10;

    /// <summary>In a scene without a scaler, a screen of this size is fitted into the window.</summary>
    private static readonly Vector2 ReferenceSize = new(1920, 1080);

    private static ViewRoot? _instance;

    public PanelSettings? panelSettings;

    /// <summary>
    /// The template of the view that is created with the root. The view's class has the template's name.
    /// </summary>
    public DocumentTemplate? defaultView;

    /// <summary>Applies to every document of the panel, and to pop-ups above them.</summary>
    public StyleSheet? panelStyleSheet;

    /// <summary>Applies to each view's document, and wins over the panel's sheet.</summary>
    public StyleSheet? themeStyleSheet;

    /// <summary>The scaler that the panel follows; that of the scene's first screen if none is given.</summary>
    public CanvasScaler? canvasScaler;

    /// <summary>
    /// On phones, marks the side of the screen that has the notch. The style sheets decide what that means.
    /// </summary>
    public static void UpdateViewSafeArea(Element? element)
    {
        if (element is null || GameCenter.GetDevicePlatform() != "Mobile")
            return;
        element.AddClass("safe-area");
        var orientation = SystemInput.screenOrientation;
        if (orientation is ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight)
        {
            element.SetClass("safe-area--left", orientation == ScreenOrientation.LandscapeLeft);
            element.SetClass("safe-area--right", orientation == ScreenOrientation.LandscapeRight);
        }
    }

    protected override void WhenCreated()
    {
        _instance = this;
        // The plates above a board have a scaler too, but it follows the window's height alone.
        canvasScaler ??= Scenes.Find<CanvasSize>()?.SceneObject.Get<CanvasScaler>();
        SyncScale();
        if (defaultView is not null)
        {
            _templateMap[defaultView.Name] = defaultView;
            CreateViewByAsset(defaultView, sortOrder: 0);
        }
    }

    protected override void EachFrame() => SyncScale();

    protected override void WhenDestroyed()
    {
        if (_instance == this)
        {
            CloseAllDialogs();
            _instance = null;
        }
    }

    // The panel ignores a scale that it has already, and that of a minimised window.
    private void SyncScale()
    {
        var window = new Vector2(GameWindow.Size.X, GameWindow.Size.Y);
        var fitted = Math.Min(window.X / ReferenceSize.X, window.Y / ReferenceSize.Y);
        panelSettings?.Scale = canvasScaler?.ScaleIn(window) ?? fitted;
    }
}
