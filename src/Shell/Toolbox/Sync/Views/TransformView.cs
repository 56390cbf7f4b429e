namespace Kiv.Halvex.Scripts;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Logic;

/// <summary>
/// Sends its object's transform on the agent's client, and follows it smoothly on the others.
/// <see cref="TransformWrap.Attach"/> sets it up.
/// </summary>
public sealed class TransformView : Component, GameObservable, CustomTransform
{
    private NetworkEsse? _esse;
    private TransformParam _parts;
    private SyncPositionParam _positionParam;
    private SyncPositionData _position;
    private SyncRotationParam _rotationParam;
    private SyncRotationData _rotation;
    private SyncScaleParam _scaleParam;
    private SyncScaleData _scale;
    private PositionBuffer[] _oldPosition = [];
    private bool _hasReceived;
    private bool _isFirstTake;

    public CustomTransform CustomTransform { get; set; } = null!;

    private bool HasPosition =>
        _parts is TransformParam.OnlyPosition or TransformParam.PositionAndRotation or TransformParam.All;
    private bool HasRotation =>
        _parts is TransformParam.OnlyRotation or TransformParam.PositionAndRotation or TransformParam.All;
    private bool HasScale => _parts is TransformParam.OnlyScale or TransformParam.All;
    private bool SendsSpeed => _positionParam.param == PositionParam.SynchronizeValues;
    private bool SendsTurnSpeed => _rotationParam.param == RotationParam.SynchronizeValues;

    /// <summary>For the agent: the speeds at which the others follow, in the modes that send them.</summary>
    public void SetSynchronizedValues(float speed, float turnSpeed)
    {
        _position.m_SynchronizedSpeed = speed;
        _rotation.m_SynchronizedTurnSpeed = turnSpeed;
    }

    public Vector3 SyncPosition() => SceneObject.Position;

    public Quaternion SyncRotation() => SceneObject.Rotation;

    public Vector3 SyncScale() => SceneObject.LocalScale;

    public void Send(StreamWriter writer, MessageInfo info)
    {
        CustomTransform.StartSync(SyncService.delayTime);
        // The position travels as the entity's, outside the stream.
        if (HasPosition)
            _esse!.position = _position.m_NetworkPosition = CustomTransform.SyncPosition();
        if (HasPosition && SendsSpeed)
            writer.SendNext(_position.m_SynchronizedSpeed);
        if (HasRotation)
            writer.SendNext(_rotation.m_NetworkRotation = CustomTransform.SyncRotation());
        if (HasRotation && SendsTurnSpeed)
            writer.SendNext(_rotation.m_SynchronizedTurnSpeed);
        if (HasScale)
            writer.SendNext(_scale.m_NetworkScale = CustomTransform.SyncScale());

        // When the role is handed over, the entity stays here until the new agent is heard.
        CopyToLinkedEntity();
    }

    public void Receive(StreamReader reader, MessageInfo info)
    {
        if (HasPosition)
        {
            _position.m_NetworkPosition = _esse!.position;
            if (!_hasReceived)
                Array.Fill(_oldPosition, new(_esse.position));
            _position.extrapolated.DeserializePosition(_oldPosition, _esse.position, ConnectManager.LocalTimestamp());
        }
        if (HasPosition && SendsSpeed)
            Read(reader, ref _position.m_SynchronizedSpeed, float.IsFinite);
        if (HasRotation)
            Read(reader, ref _rotation.m_NetworkRotation, rotation => MathF.Abs(rotation.Length() - 1) < 0.01f);
        if (HasRotation && SendsTurnSpeed)
            Read(reader, ref _rotation.m_SynchronizedTurnSpeed, float.IsFinite);
        if (HasScale)
            Read(reader, ref _scale.m_NetworkScale, scale => float.IsFinite(scale.LengthSquared()));
        CopyToLinkedEntity();

        _hasReceived = true;
        if (_isFirstTake)
            Follow();
        _isFirstTake = false;
    }

    /// <summary>For debugging: shows for two seconds how far the object (green) is from its network position (red).</summary>
    public void DoDrawEstimatedPositionError()
    {
        const float Seconds = 2;
        var red = new Colour(1, 0, 0);
        var green = new Colour(0, 1, 0);
        var (here, network) = (SceneObject.Position, _position.m_NetworkPosition);
        Draw(network, here, red);
        Draw(here, here + Vector3.UnitY, green);
        Draw(network, network + Vector3.UnitY, red);

        static void Draw(Vector3 from, Vector3 to, Colour colour)
        {
            var line = new SceneObject("position error").Add<Ribbon>();
            line.Material.Colour = colour;
            line.SetPoints(from, to);
            line.CallLater(nameof(SceneObject.Destroy), line.SceneObject.Destroy, after: Seconds);
        }
    }

    internal void SetUp(NetworkEsse esse, TransformOptions options)
    {
        _esse = esse;
        _parts = options.TransformParam;
        _positionParam = TransformWrap.GetPosition(options);
        _rotationParam = TransformWrap.GetRotation(options);
        _scaleParam = TransformWrap.GetScale(options);
        var extrapolates = options.extrapolatedParam != ExtrapolatedParam.Disabled;
        _oldPosition = new PositionBuffer[extrapolates ? options.NumberOfStoredPositions : 0];
        _position = default;
        _rotation = new() { m_NetworkRotation = SceneObject.Rotation };
        _scale = new() { m_NetworkScale = SceneObject.LocalScale };
        _hasReceived = false;
        _isFirstTake = true;
        CustomTransform = options.CustomTransform ?? (esse.syncEntityOn ? new TransformEntity(esse.syncEntity) : this);
    }

    protected override void WhenShown() => _isFirstTake = true;

    protected override void EachFrame()
    {
        // A linked entity is moved by the system.
        var follows = _esse is { IsAgent: false, syncEntityOn: false } && _esse.ObservedComponents.Contains(this);
        if (follows && _hasReceived && ConnectManager.CenterClient.IsConnected)
            Follow();
    }

    private void Follow()
    {
        var delta = Stage.Clock.Delta;
        if (HasPosition)
        {
            var times = SmoothingTimes.Now(delta);
            SceneObject.Position = _positionParam.Update(_position, _oldPosition, SceneObject.Position, times);
        }
        if (HasRotation)
            SceneObject.Rotation = _rotationParam.Update(_rotation, SceneObject.Rotation, delta);
        if (HasScale)
        {
            var scale = SceneObject.LocalScale;
            SceneObject.LocalScale = scale with { X = _scaleParam.Update(_scale, scale.X, delta) };
        }
    }

    private void CopyToLinkedEntity()
    {
        if (_esse?.LinkedWorld is not { } world)
            return;
        var entity = _esse.syncEntity;
        if (HasPosition)
        {
            world.Set(entity, _positionParam);
            world.Set(entity, _position);
            if (!world.TryGet(entity, out Buffer<PositionBuffer> stored))
                world.Set(entity, stored = new());
            stored.Items.Clear();
            stored.Items.AddRange(_oldPosition);
        }
        if (HasRotation)
        {
            world.Set(entity, _rotationParam);
            world.Set(entity, _rotation);
        }
        if (HasScale)
        {
            world.Set(entity, _scaleParam);
            world.Set(entity, _scale);
        }
    }

    /// <summary>Another client has sent the value, and one NaN would stay in the transform for good.</summary>
    private static void Read<T>(StreamReader reader, ref T field, Func<T, bool> isSound)
    {
        var value = field;
        if (reader.DeSerialize(ref value) && isSound(value))
            field = value;
    }
}
