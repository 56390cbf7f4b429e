namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Drives a progress node up or down until an end time of the engine's clock.</summary>
public class LoadingHelper : NodeHelper
{
    private float _startTime;
    private float _endTime;
    private bool _countsDown;

    /// <summary>Gets values from 0 to 100.</summary>
    public ProgressHelper? Progress;

    /// <summary>Seconds between two updates.</summary>
    public float refreshTime = 0.25f;
    public string timeKey = "time";

    /// <summary>The member that is 1 for up and -1 for down.</summary>
    public string directionKey = "direction";

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj)
    {
        if (obj[timeKey].Int == _endTime)
            return;
        _endTime = obj[timeKey].Int;
        _startTime = Stage.Clock.Time;
        _countsDown = obj[directionKey].Int == -1;
        CancelCalls(nameof(UpdateLoading));
        CallLater(nameof(UpdateLoading), UpdateLoading, every: refreshTime);
        Progress?.SceneObject.Active = true;
    }

    public void UpdateLoading()
    {
        var now = Stage.Clock.Time;
        var passed = now >= _endTime ? 1 : (now - _startTime) / (_endTime - _startTime);
        Progress?.SetData(100 * (_countsDown ? 1 - passed : passed));
        if (passed >= 1)
            CancelCalls(nameof(UpdateLoading));
    }
}
