namespace Kiv;

using System.Numerics;
using Fog;
using Hexmarch.Engine;

/// <summary>
/// Drives the main camera of a map scene. It looks at a point of the map from a height and a pitch that both follow from one
/// zoom value, <see cref="process"/>, and tells <see cref="SystemInput"/> what it sees.
/// </summary>
public partial class FreeCamera : Component
{
    public enum Status
    {
        None,
        FllowTarget,
        MovingPoint,
        MovingProcess,
    }

    /// <summary>What stays inside the bounds: the point looked at, or all that is seen.</summary>
    public enum View
    {
        Center,
        Area,
    }

    /// <summary>World units of sea around the map that lie under the fog too.</summary>
    private const float SeaMargin = 8;

    public Camera Camera = null!;
    public global::Core.Scripts.PostProcessHandle? postProcessHandle;

    /// <summary>The pitch in degrees at zoom 0, and from <see cref="baseProcess"/> on.</summary>
    public int minAngle = 50,
        maxAngle = 60;
    public float min,
        max = 7;
    public float process = 1.5f,
        baseProcess = 2;

    /// <summary>The zoom at which a move to a point ends.</summary>
    public float normal = 1.5f;

    /// <summary>World units a second of a timed move, and the seconds that it or a timed zoom take at most.</summary>
    public float speed = 30,
        time = 0.5f;

    /// <summary>Half the size of the map around the origin.</summary>
    public float maxWidth = 500,
        maxHeight = 500;
    public View view = View.Area;
    public FogOfWarTeam? FogOfWar;

    private float _offsetX;
    private SceneObject? _target;
    private Vector3 _point,
        _lastPoint;
    private float _targetProcess = -1,
        _lastProcess;
    private Status _status;
    private float _roundAngle;
    private float _time,
        _moveAllTime;
    private bool _onlyMove,
        _init,
        _needRefresh;

    public void Init()
    {
        if (_init)
            return;
        _init = true;
        _offsetX = SceneObject.Position.X;
        _lastProcess = process;
        SystemInput.process = process;
    }

    /// <summary>One step of a timed move or zoom. The scene's space calls it once a frame.</summary>
    public void OnUpdate()
    {
        Init();
        switch (_status)
        {
            case Status.FllowTarget:
                UpdatePosition(GetPoint(), process);
                break;
            case Status.MovingProcess:
                StepZoom();
                break;
            case Status.MovingPoint:
                StepMove();
                break;
        }
    }

    public void Refresh()
    {
        UpdateRotation(process);
        UpdatePosition(GetPoint(), process);
        // A pan against the bound must not pile up a way that has to be panned back first.
        _point = InsideBounds(_point);
    }

    /// <summary>For each frame of a held key or of the pointer at the screen's edge: sixty steps a second at any frame rate.</summary>
    public void Step(float x, float y)
    {
        var part = 60 * Stage.Clock.RealDelta;
        ChangeMove(x * part, y * part);
    }

    /// <summary>Pans by a step of the keys or of the screen's edge.</summary>
    public void ChangeMove(float x, float y) =>
        Pan(Turned(new Vector3(x, 0, y) * SceneObject.Position.Y * 0.125f / 100));

    /// <summary>Pans with the pointer: the ground below it stays there, whatever the window's size.</summary>
    public void Drag(Vector2 pointer, Vector2 delta)
    {
        if (Camera.ToRay(pointer).MeetsGround() is { } now && Camera.ToRay(pointer - delta).MeetsGround() is { } before)
            Pan(now - before);
    }

    private void Pan(Vector3 way)
    {
        _status = Status.None;
        _point -= way;
        _needRefresh = true;
    }

    /// <summary>Zooms out by a step, or in for a negative one.</summary>
    public void ChangeSize(float s)
    {
        Clear();
        process += GetValue(s);
        _needRefresh = true;
    }

    /// <summary>The step grows with the zoom.</summary>
    public float GetValue(float s) => Math.Sign(s) * (Math.Abs(s) / 100 + process / 10);

    public void ChangeRound(float degrees)
    {
        _roundAngle += degrees;
        _needRefresh = true;
    }

    /// <summary>North is up again.</summary>
    public void TurnBack() => _roundAngle = 0;

    public void ToPosition(Vector3 point, bool onlyMove) => StartMove(point, onlyMove ? process : normal, onlyMove);

    public void ToPosition(Vector3 point, float zoom) => StartMove(point, zoom, onlyMove: false);

    public void ToPosition(Vector3 point, float zoom, float seconds)
    {
        ToPosition(point, zoom);
        _moveAllTime = seconds;
    }

    /// <summary>Moves to the object and follows it from then on.</summary>
    public void SetTarget(SceneObject target, bool onlyMove)
    {
        ToPosition(target.Position, onlyMove);
        _target = target;
    }

    /// <summary>Aims at another point; a zoom that is under way from far out goes on.</summary>
    public void RefreshPosition(Vector3 point)
    {
        if (point != _point)
            StartMove(point, _targetProcess < 0 ? process : _targetProcess, onlyMove: process < baseProcess);
    }

    public void ToProcess(float zoom, bool onlyMove = false)
    {
        _status = Status.MovingProcess;
        _lastProcess = process;
        _targetProcess = zoom;
        _time = 0;
    }

    public void SetPosition(Vector3 point)
    {
        Clear();
        _point = point;
        Refresh();
    }

    public void Clear()
    {
        _target = null;
        _status = Status.None;
    }

    public Vector3 GetPoint()
    {
        if (_target is not null)
            _point = _target.Position;
        return _point;
    }

    public Vector3 GetPosition() => GetPoint();

    public float GetProcess() => process;

    public void SetProcess(float zoom)
    {
        process = zoom;
        Refresh();
    }

    public void SetHeight(float height) => SetProcess(ZoomOfHeight(height));

    public void SetSize(float minimum, float maximum, float zoom)
    {
        min = minimum;
        max = maximum;
        SetProcess(zoom);
    }

    public void SetSize(float minimum, float maximum) => SetSize(minimum, maximum, minimum);

    public void SetSize(float maximum)
    {
        min = 0;
        max = maximum;
    }

    /// <summary>The size of the map in world units.</summary>
    public void SetSize(Vector2 size)
    {
        maxWidth = size.X / 2;
        maxHeight = size.Y / 2;
        FogOfWar?.Cover(Math.Max(size.X, size.Y) + 2 * SeaMargin);
    }

    public void ToSize(float maximum)
    {
        SetSize(maximum);
        ToProcess(normal);
    }

    public void ToSize(float minimum, float maximum)
    {
        min = minimum;
        max = maximum;
        ToProcess(minimum);
    }

    /// <summary>The fog's square moves no further than it must: the minimap shows the fog of the whole map.</summary>
    public void UpdateCenter(Vector2 centre)
    {
        if (FogOfWar is null)
            return;
        var overhang = new Vector2(maxWidth, maxHeight) + new Vector2(SeaMargin - FogOfWar.size / 2);
        var reach = Vector2.Max(overhang, Vector2.Zero);
        FogOfWar.SetOffset(Vector2.Clamp(centre, -reach, reach));
    }

    public void OpenFogWar() => FogOfWar?.Open();

    public void CloseFogWar() => FogOfWar?.Close();

    protected override void WhenCreated() => Init();

    protected override void EachLateFrame()
    {
        if (!_needRefresh)
            return;
        _needRefresh = false;
        Refresh();
    }

    private void StartMove(Vector3 point, float zoom, bool onlyMove)
    {
        _status = Status.MovingPoint;
        _lastPoint = SceneObject.Position - LookOffset(process);
        _lastProcess = process;
        _targetProcess = zoom;
        _onlyMove = onlyMove;
        _time = 0;
        _moveAllTime = Math.Min(Vector3.Distance(point, _point) / speed, time);
        _target = null;
        _point = point;
    }

    private void StepMove()
    {
        var part = Advance(_moveAllTime);
        if (!_onlyMove)
            UpdateRotation(MathTools.Lerp(_lastProcess, _targetProcess, part));
        UpdatePosition(Vector3.Lerp(_lastPoint, GetPoint(), part), process);
        if (part == 1)
            Arrive();
    }

    private void StepZoom()
    {
        var part = Advance(time);
        if (_targetProcess >= 0)
            SetProcess(MathTools.Lerp(_lastProcess, _targetProcess, part));
        if (part == 1)
            Arrive();
    }

    /// <summary>In real time: the camera moves in a paused match too, and no faster in a fast one.</summary>
    private float Advance(float duration)
    {
        _time += Stage.Clock.RealDelta;
        return duration > 0 ? Math.Min(_time / duration, 1) : 1;
    }

    private void Arrive() => _status = _target is null ? Status.None : Status.FllowTarget;
}
