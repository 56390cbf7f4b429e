namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Adds a slow drift to the menu's camera, and smooths jumps to another pose.</summary>
public sealed class StageCamera : Component
{
    /// <summary>
    /// The narrowest window, as width by height, that shows all of the stage's middle without a wider field of view.
    /// </summary>
    private const float UsualAspect = 16f / 9;

    private Vector3 _goal;
    private Quaternion _goalRotation;
    private Vector3 _place;
    private Quaternion _rotation;
    private Vector3 _shownPlace;
    private float _halfFovTangent;

    /// <summary>How far it drifts to each side, and the seconds that it takes to come back.</summary>
    public float drift = 0.22f;
    public float driftSeconds = 26;

    /// <summary>The distance of what stays in place while the camera drifts.</summary>
    public float focus = 6.5f;

    /// <summary>The rate of the exponential smoothing, per second.</summary>
    public float speed = 6;

    protected override void WhenCreated()
    {
        _goal = _place = _shownPlace = SceneObject.Position;
        _goalRotation = _rotation = SceneObject.Rotation;
        _halfFovTangent = MathF.Tan(SceneObject.Get<Camera>()!.FieldOfView / 2 * Vectors.ToRadians);
    }

    protected override void EachLateFrame()
    {
        if (SceneObject.Position != _shownPlace)
        {
            _goal = SceneObject.Position;
            _goalRotation = SceneObject.Rotation;
        }
        var part = 1 - MathF.Exp(-speed * Stage.Clock.RealDelta);
        _place = Vector3.Lerp(_place, _goal, part);
        _rotation = Quaternion.Slerp(_rotation, _goalRotation, part);

        var aside = drift * (float)Math.Sin(Stage.Clock.RealTime * Math.Tau / driftSeconds);
        SceneObject.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, -aside / focus) * _rotation;
        SceneObject.Position = _place + Vector3.Transform(Vector3.UnitX, _rotation) * aside;
        _shownPlace = SceneObject.Position;
        FitLens(SceneObject.Get<Camera>()!);
    }

    /// <summary>The interface shrinks with a narrow window's width, so the stage does too.</summary>
    private void FitLens(Camera camera)
    {
        var aspect = (float)camera.PixelSize.X / Math.Max(1, camera.PixelSize.Y);
        var widening = Math.Clamp(UsualAspect / aspect, 1, 2);
        camera.FieldOfView = 2 * MathF.Atan(_halfFovTangent * widening) * Vectors.ToDegrees;
    }
}
