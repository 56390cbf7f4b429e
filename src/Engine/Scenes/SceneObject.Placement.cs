namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>The transform: x to the right, y up, z away from the viewer; angles in degrees.</summary>
public sealed partial class SceneObject
{
    private Vector3 _position;
    private Vector3 _scale = Vector3.One;
    private Quaternion _rotation = Quaternion.Identity;
    private Turn? _turn = default(Turn);
    private Matrix4x4 _matrix = Matrix4x4.Identity;
    private Quaternion _worldRotation = Quaternion.Identity;
    private bool _isStale = true;
    private int _version;

    public Vector3 LocalPosition
    {
        get => _position;
        set
        {
            _position = value;
            Touch();
        }
    }

    public Quaternion LocalRotation
    {
        get => _rotation;
        set
        {
            _rotation = value;
            _turn = null;
            Touch();
        }
    }

    public Vector3 LocalScale
    {
        get => _scale;
        set
        {
            _scale = value;
            Touch();
        }
    }

    /// <summary>Turned about z, then x, then y. What was set reads back exactly, as 0 to 360.</summary>
    public Vector3 LocalAngles
    {
        get => OwnTurn.ToAngles();
        set => SetTurn(new(value.X, value.Y, value.Z));
    }

    public Vector3 Position
    {
        get => Matrix.Translation;
        set => LocalPosition = Parent is null ? value : Parent.ToLocal(value);
    }

    public Quaternion Rotation
    {
        get
        {
            Derive();
            return _worldRotation;
        }
        set => LocalRotation = Parent is null ? value : Quaternion.Conjugate(Parent.Rotation) * value;
    }

    /// <summary>As <see cref="LocalAngles"/> in the world; exact as long as all parents turn about y only.</summary>
    public Vector3 Angles
    {
        get => WorldTurn?.ToAngles() ?? EulerAngles.Of(Rotation);
        set => SetWorldTurn(new(value.X, value.Y, value.Z));
    }

    /// <summary>The scales of the object and its parents together.</summary>
    public Vector3 Scale => Parent is null ? _scale : Parent.Scale * _scale;

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    /// <summary>The local-to-world matrix, cached until the transform changes.</summary>
    public Matrix4x4 Matrix
    {
        get
        {
            Derive();
            return _matrix;
        }
    }

    /// <summary>A version counter of the world transform; the parents' changes count too.</summary>
    public int PlacementVersion
    {
        get
        {
            Derive();
            return _version;
        }
    }

    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, Matrix);

    /// <summary>A matrix with a zero scale has no inverse: every point maps to the origin.</summary>
    public Vector3 ToLocal(Vector3 point) =>
        Matrix4x4.Invert(Matrix, out var inverse) ? Vector3.Transform(point, inverse) : Vector3.Zero;

    private void Derive()
    {
        if (!_isStale)
            return;
        var matrix = Matrix4x4.CreateFromQuaternion(_rotation);
        matrix.X *= _scale.X;
        matrix.Y *= _scale.Y;
        matrix.Z *= _scale.Z;
        matrix.Translation = _position;
        _matrix = Parent is null ? matrix : matrix * Parent.Matrix;
        _worldRotation = Parent is null ? _rotation : Parent._worldRotation * _rotation;
        _isStale = false;
        _version++;
        DependOnParent();
    }

    private Turn OwnTurn => _turn ??= Turn.Of(_rotation);

    /// <summary>None when a parent turns about x or z: then angles do not add up.</summary>
    private Turn? WorldTurn => YawOfParents is { } yaw ? OwnTurn with { Y = OwnTurn.Y + yaw } : null;

    private double? YawOfParents
    {
        get
        {
            var yaw = 0.0;
            for (var above = Parent; above is not null; above = above.Parent)
            {
                if (above.OwnTurn is not { X: 0, Z: 0 } turn)
                    return null;
                yaw += turn.Y;
            }
            return yaw;
        }
    }

    private void SetTurn(Turn turn)
    {
        LocalRotation = EulerAngles.ToRotation(turn.ToAngles());
        _turn = turn;
    }

    private void SetWorldTurn(Turn turn)
    {
        if (YawOfParents is { } yaw)
            SetTurn(turn with { Y = turn.Y - yaw });
        else
            Rotation = EulerAngles.ToRotation(turn.ToAngles());
    }

    /// <summary>
    /// Angles as they were set. The yaw is a double, so that it survives being taken apart and added up again: saved
    /// maps cut angles to whole degrees, and 59.9999 would lose one with every save.
    /// </summary>
    private readonly record struct Turn(float X, double Y, float Z)
    {
        public static Turn Of(Quaternion rotation)
        {
            var angles = EulerAngles.Of(rotation);
            return new(angles.X, angles.Y, angles.Z);
        }

        public Vector3 ToAngles() => new(EulerAngles.Round(X), EulerAngles.Round(Y), EulerAngles.Round(Z));
    }

    private readonly struct WorldPlacement(SceneObject from)
    {
        private readonly Vector3 _position = from.Position;
        private readonly Vector3 _scale = from.Scale;
        private readonly Quaternion _rotation = from.Rotation;
        private readonly Turn? _turn = from.WorldTurn;

        public void ApplyTo(SceneObject moved)
        {
            moved.Position = _position;
            if (_turn is { } turn)
                moved.SetWorldTurn(turn);
            else
                moved.Rotation = _rotation;
            var above = moved.Parent?.Scale ?? Vector3.One;
            moved.LocalScale = new(Part(_scale.X, above.X), Part(_scale.Y, above.Y), Part(_scale.Z, above.Z));
        }

        private static float Part(float scale, float above) => above == 0 ? scale : scale / above;
    }
}
