namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A label that takes some time to reach its value, and then raises <see cref="UIEvent.End"/>.</summary>
public abstract class RunningTextHelper : NodeHelper
{
    private Action? _ended;
    private float _startTime;

    /// <summary>Seconds that it takes.</summary>
    public float time = 1;
    public SoundClip? clip;

    public bool animing { get; private set; }

    public override IEnumerable<NodeAction> Actions => [UIEvent.End];

    /// <summary>Sets what is called at the end.</summary>
    public void Set(Action? callback) => _ended = callback;

    /// <summary>The text at this progress, and whether it is the final one.</summary>
    protected abstract (string Text, bool IsFinal) TextAt(float progress);

    protected void Start()
    {
        _startTime = Stage.Clock.Time;
        animing = true;
        PlaySound(SoundType.None, clip);
    }

    protected void Finish()
    {
        SceneObject.Get<Text>()?.Content = TextAt(1).Text;
        animing = false;
        _ended?.Invoke();
    }

    protected override void EachFrame()
    {
        if (!animing)
            return;
        var (text, isFinal) = TextAt(time > 0 ? Math.Min(1, (Stage.Clock.Time - _startTime) / time) : 1);
        SceneObject.Get<Text>()?.Content = text;
        if (!isFinal)
            return;
        Finish();
        Emit(UIEvent.End);
    }
}

/// <summary>Counts up to its number. A first value of 0 leaves the text as it is.</summary>
public class AnimNumberHelper : RunningTextHelper
{
    private int _target;

    /// <summary>Where the count starts.</summary>
    public int before;
    public SelectKey beforeKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void SetData(Json json)
    {
        if (!beforeKey.IsEmpty())
            before = Pick(beforeKey, json).Int;
        base.SetData(json);
    }

    public override void BindData(int value)
    {
        if (_target == value)
            return;
        _target = value;
        Start();
    }

    protected override (string Text, bool IsFinal) TextAt(float progress)
    {
        var current = Math.Min(_target, before + (double)(_target - before) * progress);
        return (NodeTexts.Format("{0:0}", current), current >= _target);
    }
}

/// <summary>Types its text letter by letter.</summary>
public class AnimTextHelper : RunningTextHelper
{
    private string? _text;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (_text == value)
            return;
        _text = value ?? "";
        Start();
    }

    /// <summary>Shows the whole text at once; no event is raised.</summary>
    public void Over() => Finish();

    protected override (string Text, bool IsFinal) TextAt(float progress)
    {
        var text = _text ?? "";
        var length = (int)(text.Length * progress);
        return (text[..length], length == text.Length);
    }
}
