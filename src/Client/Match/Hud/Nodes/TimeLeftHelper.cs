namespace Kiv;

using Game;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Shows itself until the bound end time: a cool-down, a hold, a machine being built. Its image is filled by the time
/// that is left, its text counts the seconds, and it raises an event at the end.
/// </summary>
public sealed class TimeLeftHelper : NodeHelper
{
    private float _end;
    private float _span;
    private int _shownSeconds;
    private bool _isRunning;

    /// <summary>The whole time, or where it is read.</summary>
    public float span = 1;
    public SelectKey spanKey = SelectKey.None;

    /// <summary>Times are milliseconds of the match, not seconds of the engine's clock.</summary>
    public bool matchTime;

    /// <summary>The image fills up instead of emptying.</summary>
    public bool fills;
    public Text? text;
    public UIEvent uiEvent = UIEvent.TimeOut;

    public override BindDataType bindDataType => BindDataType.Float;

    public override IEnumerable<NodeAction> Actions => [uiEvent];

    private float Left => Math.Min(_span, _end - (matchTime ? Global.gameTime : Stage.Clock.Time));

    public override void BindData(float value)
    {
        var wasDue = _isRunning && value == _end;
        _end = value;
        _span = spanKey.IsEmpty() ? span : Pick(spanKey).Float;
        _isRunning = wasDue || Left > 0;
        ShowLeft();
    }

    protected override void EachFrame()
    {
        var hasEnded = _isRunning && Left <= 0;
        _isRunning &= !hasEnded;
        ShowLeft();
        if (hasEnded)
            Emit(uiEvent);
    }

    private void ShowLeft()
    {
        SceneObject.Active = _isRunning;
        if (!_isRunning)
            return;
        SceneObject.Get<Image>()?.FillAmount = fills ? 1 - Left / _span : Left / _span;
        var seconds = (int)MathF.Ceiling(matchTime ? Left / 1000 : Left);
        if (seconds != _shownSeconds)
            text?.Content = $"{seconds}";
        _shownSeconds = seconds;
    }
}
