namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A slider for a whole or a fractional number; its range may be bound too.</summary>
public class SliderHelper : ControlHelper
{
    public SoundClip? clip;
    public SoundType soundType;
    public SelectKey max = SelectKey.None;
    public SelectKey min = SelectKey.None;

    /// <summary>It only shows its value and reports nothing.</summary>
    public bool isFixed;

    /// <summary><c>Int</c> or <c>Float</c>.</summary>
    public BindDataType dataType = BindDataType.Int;

    private bool _setsRange;

    public override BindDataType bindDataType => dataType;
    public override IEnumerable<NodeAction> Actions => isFixed ? [] : base.Actions;

    private Slider Control => SceneObject.GetOrAdd<Slider>();

    public override void BindData(int value) => Control.Value = value;

    public override void BindData(float value) => Control.Value = value;

    protected override void SetUpControl(Json json)
    {
        // The old value may not fit the new range. That is no change of the player's.
        _setsRange = true;
        if (!max.IsEmpty())
            Control.Max = Pick(max, json).Int;
        if (!min.IsEmpty())
            Control.Min = Pick(min, json).Int;
        _setsRange = false;
    }

    protected override void WhenStarted()
    {
        if (!isFixed)
            Control.Changed += Report;
    }

    private void Report(float value)
    {
        if (_setsRange || !Reports)
            return;
        if (dataType == BindDataType.Int)
            Change((int)MathF.Floor(value));
        else
            Change(value);
        PlaySound(soundType, clip);
    }
}
