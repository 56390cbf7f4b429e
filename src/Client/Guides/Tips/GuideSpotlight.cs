namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.core.component;
using project.core.view;

/// <summary>
/// Shows the present tip of the guide component: a frame around its target, a hand that makes the gesture, and a
/// bubble with the text. It never points at what is not on the screen. Its data is the component's state.
/// </summary>
public sealed partial class GuideSpotlight : NodeHelper
{
    private const float SearchSeconds = 0.2f;

    /// <summary>A tour skips a step whose target has not appeared within this time.</summary>
    private const float TargetTimeoutSeconds = 0.6f;

    /// <summary>The style class of an offer that the player cannot pay.</summary>
    private const string UnaffordableClass = "short";

    /// <summary>What the tip points at, and then the buildings that a drag passes. Empty while the target is missing.</summary>
    private readonly List<SceneObject> _stops = [];
    private List<GuideHint>? _hints;
    private GuideHint? _hint;
    private Json _item = Json.Missing;
    private double _nextSearch;
    private double _shownSince;

    /// <summary>Knows the targets in the world. All others are widgets of this canvas, found by their names.</summary>
    public GuideTipHelper? worldTargets;

    /// <summary>Holds the hints of this scene.</summary>
    public SceneObject? hints;

    public override BindDataType bindDataType => BindDataType.All;

    public IReadOnlyList<SceneObject> Stops => _stops;

    private static double Now => Stage.Clock.RealTime;
    private Canvas Canvas => SceneObject.FindAbove<Canvas>()!;

    /// <summary>A guide of several tips takes all presses, and goes on by itself where a target is missing.</summary>
    private bool IsTour => data["list"].Count > 1;

    protected override void WhenStarted() =>
        open?.clicked.Add(() => _stops.FirstOrDefault()?.Get<Button>()?.clicked.Raise());

    public override void BindData(Json guide)
    {
        if (ReferenceEquals(guide["item"], _item))
            return;
        _item = guide["item"];
        _shownSince = Now;
        _nextSearch = 0;
        _stops.Clear();
    }

    // Late, when the camera has moved.
    protected override void EachLateFrame()
    {
        if (Page is null)
            return;
        // A note on the overlay comes first.
        if (GuideView.IsShowing)
        {
            HideParts();
            return;
        }
        // The hint stays while the player is acting on it.
        var isDue = Now >= _nextSearch && !Controls.Held(MouseButton.Left);
        if (isDue || _stops.Count == 0 || !_stops.TrueForAll(stop => stop.IsShown))
            Search();
        if (_stops.Count > 0)
            Draw();
        else
            WaitForTarget();
    }

    private void Search()
    {
        _nextSearch = Now + SearchSeconds;
        var before = (_hint, _stops.FirstOrDefault(), _stops.LastOrDefault());
        _hints ??= hints?.FindAll<GuideHint>() ?? [];
        _hint = _hints.Find(hint => hint.Holds && FindStops(hint));
        if (_hint is null && !FindStops(hint: null))
            _stops.Clear();
        if (before != (_hint, _stops.FirstOrDefault(), _stops.LastOrDefault()))
            RestartGesture();

        var textKey = _hint is { text: not "" } ? _hint.text : _item["descKey"].Text;
        text.Content = textKey == "" ? _item[GuideItem.Desc].Text : Texts.Translate(textKey);
    }

    private bool FindStops(GuideHint? hint)
    {
        _stops.Clear();
        var target = hint is { target.Count: > 0 }
            ? hint.target.Select(FindTarget).FirstOrDefault(found => found is not null)
            : FindTarget(_item[GuideItem.Key].Text);
        if (target is null)
            return false;
        _stops.Add(target);
        if (hint is null)
            return true;
        _stops.AddRange(hint.to.Select(FindTarget).OfType<SceneObject>());
        return _stops.Count == hint.to.Count + 1;
    }

    private SceneObject? FindTarget(string name)
    {
        // A step without a target leaves all pointing to the hints. Most widgets have no name.
        if (name == "")
            return null;
        return worldTargets?.TargetOf(name) is { IsShown: true } inWorld
            ? inWorld
            : FindWidget(Canvas.SceneObject, name);
    }

    /// <summary>The first widget of this name that is shown, can be used and can be paid.</summary>
    private static SceneObject? FindWidget(SceneObject parent, string name)
    {
        for (var i = 0; i < parent.Children.Count; i++)
        {
            var node = parent.Children[i];
            if (!node.IsShown)
                continue;
            if (
                node.Name == name
                && node.Get<StyledBox>() is { IsUsable: true } box
                && !box.HasClass(UnaffordableClass)
            )
            {
                return node;
            }

            if (FindWidget(node, name) is { } below)
                return below;
        }
        return null;
    }

    private void WaitForTarget()
    {
        // A tour that has not begun waits for the player to come to its first stop.
        var index = data["index"].Int;
        var isUnderWay = IsTour && index > 0;
        HideParts(keepsShade: isUnderWay);
        if (!isUnderWay || Now - _shownSince < TargetTimeoutSeconds)
            return;
        if (data["last"].Flag)
            Page!.Click(GuideComponent.GUIDE_SKIP);
        else
            Page!.Click(GuideComponent.GUIDE_CHANGE, index + 1);
    }
}
