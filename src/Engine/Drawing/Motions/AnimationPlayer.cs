namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// Plays the motions of the figure below its object, one at a time, and fades from one to the next. The vertex shader
/// moves the parts on the GPU: a thousand walkers cost no more than one.
/// </summary>
public class AnimationPlayer : Component
{
    private static readonly List<MeshRenderer> Found = [];

    private readonly Dictionary<string, float> _numbers = [];
    private readonly HashSet<string> _flags = [];
    private Motion? _motion;
    private Vector4 _now;
    private Vector4 _before;
    private double _started;
    private bool _hasCalled;

    [Saved(Shared = true, Inside = true)]
    public List<Motion> Motions { get; set; } = [];

    /// <summary>Another player whose motions it shares, for figures with the same parts.</summary>
    [Saved]
    public AnimationPlayer? Like { get; set; }

    /// <summary>The default motion.</summary>
    [Saved]
    public string Rest { get; set; } = "Idle";

    /// <summary>The receiver of the motions' animation events; its own object unless set.</summary>
    [Saved]
    public SceneObject? EventReceiver { get; set; }

    /// <summary>A flag was raised; see <see cref="Raise"/>.</summary>
    public event Action<string>? Raised;

    public string Current => _motion?.Name ?? "";

    /// <summary>Fades to the motion of this name, which begins anew unless it is a loop that runs already.</summary>
    public void Play(string name)
    {
        if (Find(motion => motion.Name == name) is not { } motion || motion == _motion && motion.Loops)
            return;
        _motion = motion;
        _hasCalled = false;
        // A random phase, so that figures do not march in step.
        _started = Stage.Clock.ExactTime - (motion.Loops ? Random.Shared.NextSingle() * motion.Length : 0);
        Show(motion, new(_now.X, _now.Y, _now.Z, (float)Stage.Clock.ExactTime));
    }

    public bool GetFlag(string name) => _flags.Contains(name);

    public void SetFlag(string name, bool isSet)
    {
        if (isSet ? !_flags.Add(name) : !_flags.Remove(name))
            return;
        Play(Find(motion => motion.When != "" && _flags.Contains(motion.When))?.Name ?? Rest);
    }

    /// <summary>Plays the motion that waits for this flag once, without setting the flag.</summary>
    public void Raise(string flag)
    {
        if (Find(motion => motion.When == flag) is { } motion)
            Play(motion.Name);
        Raised?.Invoke(flag);
    }

    public float GetNumber(string name) => _numbers.GetValueOrDefault(name);

    public void SetNumber(string name, float value) => _numbers[name] = value;

    protected override void WhenShown()
    {
        if (_motion is null)
            Play(Rest);
        else
            Show(_motion, _before);
    }

    protected override void EachFrame()
    {
        if (_motion is not { } motion || motion.Loops && motion.Calls == "")
            return;
        var part = Passed / motion.Length;
        if (motion.Loops)
            part %= 1;
        if (motion.Calls != "" && part >= motion.CallsAt != _hasCalled)
        {
            _hasCalled = !_hasCalled;
            if (_hasCalled)
                (EventReceiver ?? SceneObject).Call(motion.Calls);
        }
        if (!motion.Loops && motion.Then != "" && part >= 1)
            Play(motion.Then);
    }

    private double Passed => Stage.Clock.ExactTime - _started;

    private Motion? Find(Predicate<Motion> isIt) => Motions.Find(isIt) ?? Like?.Find(isIt);

    private void Show(Motion motion, Vector4 before)
    {
        _now = PoseTexture.Find(motion, _started);
        _before = before;
        Found.Clear();
        SceneObject.FindAll(Found);
        foreach (var one in Found)
            one.SetMotion(_now, _before);
    }
}
