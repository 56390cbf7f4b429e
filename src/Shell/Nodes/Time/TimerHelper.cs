namespace Kiv;

using Hexmarch.Engine;

/// <summary>Raises <see cref="UIEvent.End"/> some time after its flag came on, or at a bound time of the engine's clock.</summary>
public class TimerHelper : NodeHelper
{
    private bool _flag;
    private float _boundTime;
    private float? _endTime;
    private bool _hasArrived;

    /// <summary>Seconds from the flag to the event.</summary>
    public float time;
    public BindDataType dataType = BindDataType.Bool;

    public override BindDataType bindDataType => dataType;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End];

    public override void BindData(bool value)
    {
        if (_flag == value)
            return;
        _flag = value;
        RunUntil(value ? Stage.Clock.Time + time : null);
    }

    public override void BindData(float value)
    {
        if (_boundTime == value)
            return;
        _boundTime = value;
        RunUntil(value);
    }

    protected override void EachFrame()
    {
        if (_endTime is not { } endTime)
            return;
        if (!_hasArrived)
        {
            _hasArrived = Stage.Clock.Time >= endTime;
            return;
        }
        _endTime = null;
        Emit(UIEvent.End);
    }

    // A hidden box binds nothing, so the timer would miss that its flag went off, and never run again.
    protected override void WhenHidden() => BindData(false);

    private void RunUntil(float? endTime)
    {
        _endTime = endTime;
        _hasArrived = false;
    }
}
