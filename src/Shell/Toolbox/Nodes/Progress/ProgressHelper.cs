namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A progress bar that jumps or glides to its value, or fills until a time, and raises an event when it is full.</summary>
public class ProgressHelper : NodeHelper
{
    /// <summary>The scale of the values: percent, a fraction shown in whole percent, or a fraction as it is.</summary>
    public enum ProgressValueType
    {
        Hundred,
        One,
        None,
    }

    public enum AnimType
    {
        /// <summary>The value is the time of the engine's clock at which the bar is full.</summary>
        Timestamp,

        /// <summary>The value is the progress.</summary>
        Process,
    }

    private const float DefaultSeconds = 0.5f;

    private float? _value;
    private float _shown;
    private float _startValue;
    private float _targetValue;
    private float _startTime;
    private float _seconds;

    public Image? Bar;
    public Slider? Slider;
    public ProgressTextHelper? ProgressText;

    /// <summary>Gets the percentage.</summary>
    public TextHelper? Text;
    public bool anim;

    /// <summary>Seconds of the glide to a new progress.</summary>
    public float time;
    public EaseType easeType;
    public ProgressValueType type;
    public AnimType animType;

    /// <summary>Played at the end.</summary>
    public SoundClip? clip;
    public SoundType soundType;

    public bool animing { get; private set; }

    public override BindDataType bindDataType => BindDataType.Float;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End];

    private float FullMark => type == ProgressValueType.Hundred ? 100 : 1;

    public override void BindData(float value)
    {
        if (_value == value)
            return;
        _value = value;
        if (!anim)
        {
            RefreshData(value);
            if (animType == AnimType.Process && IsFull(value))
                EmitEnd();
        }
        else if (animType == AnimType.Process)
        {
            var seconds = time > 0 ? time : DefaultSeconds;
            LogTools.Log(
                "[加载进度] ProgressHelper 收到目标={0} 从={1} dur={2} t={3:F3}",
                [value, _shown, seconds, Stage.Clock.RealTime]
            );
            Glide(_shown, value, seconds);
        }
        else if (value > 0)
        {
            Glide(0, FullMark, value - Stage.Clock.Time);
        }
    }

    public bool IsFull(float value) => value >= FullMark;

    public void RefreshData(float value)
    {
        _shown = value;
        var fraction = type == ProgressValueType.None ? value : (float)Math.Round(value / (double)FullMark, 2);
        Slider?.Value = fraction;
        Bar?.FillAmount = fraction;
        ProgressText?.SetProgress(fraction);
        Text?.SetData($"{Math.Clamp((int)MathF.Round(fraction * 100), 0, 100)}");
    }

    public void EmitEnd()
    {
        Emit(UIEvent.End);
        PlaySound(soundType, clip);
    }

    protected override void EachFrame()
    {
        if (!animing)
            return;
        var progress = _seconds > 0 ? (Stage.Clock.Time - _startTime) / _seconds : 1;
        if (progress < 1)
        {
            RefreshData(MathTools.Compute(easeType, _startValue, _targetValue, progress));
            return;
        }
        animing = false;
        RefreshData(_targetValue);
        var isFull = IsFull(_targetValue);
        if (animType == AnimType.Process)
        {
            LogTools.Log(
                "[加载进度] ProgressHelper 动画到达 {0} (full={1}) t={2:F3}",
                [_targetValue, isFull, Stage.Clock.RealTime]
            );
        }
        if (isFull)
            EmitEnd();
    }

    private void Glide(float from, float to, float seconds)
    {
        _startValue = from;
        _targetValue = to;
        _startTime = Stage.Clock.Time;
        _seconds = seconds;
        animing = true;
        RefreshData(from);
    }
}
