namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The sweep of a cooldown: its image empties until the bound time of the engine's clock, then it is hidden.</summary>
public class CoolTimeHelper : NodeHelper
{
    private float _startTime;
    private float _endTime;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void Init()
    {
        base.Init();
        SceneObject.Active = false;
    }

    public override void BindData(float value)
    {
        if (_endTime == value)
            return;
        _endTime = value;
        _startTime = Stage.Clock.Time;
        ShowRest();
    }

    protected override void EachFrame() => ShowRest();

    private void ShowRest()
    {
        var left = _endTime - Stage.Clock.Time;
        SceneObject.Get<Image>()?.FillAmount = left > 0 ? left / (_endTime - _startTime) : 0;
        SceneObject.Active = left > 0;
    }
}
