/*
 * Replicates an object's animation state from the client that is its agent to the other clients.
 * After Bind, EachFrame samples the animator on the agent and plays queued samples back elsewhere.
 * Send writes the list of types if it has changed, then the queued continuous samples, then the
 * discrete values; Receive must read in that same order. Values travel without names, so their
 * place in the lists is all that identifies them. SynchronizedLayer and SynchronizedParameter do
 * the actual reading and writing, and refuse values of the wrong kind.
 */
namespace Kiv.Halvex.Scripts;

using Hexmarch.Engine;
using Kiv.Halvex.Logic;

/// <summary>A component that animates its object by named parameters and weighted layers.</summary>
public interface ParameterAnimator
{
    /// <summary>
    /// The view sets this to false in each frame on a client that is not the agent, once an agent
    /// is known.
    /// </summary>
    bool AppliesRootMotion { get; set; }

    float GetLayerWeight(int layer);
    void SetLayerWeight(int layer, float weight);
    float GetFloat(string name);
    void SetFloat(string name, float value);
    int GetInteger(string name);
    void SetInteger(string name, int value);

    /// <summary>Also tells whether a trigger is raised.</summary>
    bool GetBool(string name);
    /// <summary>
    /// A trigger that is synchronized continuously also arrives here, with false as well as true.
    /// </summary>
    void SetBool(string name, bool value);
    void SetTrigger(string name);
}

/// <summary>
/// Carries chosen layer weights and parameters of the animator on its object from the agent to the others. A discrete
/// one is read when the entity is sent; a continuous one in every frame, and played back a sample a frame.
/// Every client must list the same ones in the same order. The animator is an <see cref="AnimationPlayer"/>, or a
/// component of the game's own.
/// </summary>
public sealed class AnimatorView : Component, GameObservable
{
    private const int SamplesASecond = 120;

    /// <summary>
    /// Serves both roles: on the agent Sample fills it and Send empties it into the packet;
    /// elsewhere Receive fills it and PlaySample takes from it.
    /// </summary>
    private readonly StreamQueue _samples = new(SamplesASecond, Stage.Clock);
    private readonly List<SynchronizedLayer> _layers = [];
    private readonly List<SynchronizedParameter> _parameters = [];
    /// <summary>
    /// Triggers seen raised since the last Send. Frames and sends do not coincide, so a raise has
    /// to be remembered between them.
    /// </summary>
    private readonly HashSet<string> _raisedTriggers = [];
    private SynchronizedValue[] _discrete = [];
    private SynchronizedValue[] _continuous = [];
    private NetworkEsse? _esse;
    /// <summary>
    /// True from the start, so that the first Send carries the types.
    /// </summary>
    private bool _haveTypesChanged = true;

    public enum ParameterType
    {
        Float = 1,
        Int = 3,
        Bool = 4,
        Trigger = 9,
    }

    /// <summary>
    /// Travels as a byte, so the order of the members is part of the format: 0, 1, 2.
    /// </summary>
    public enum SynchronizeType
    {
        Disabled,
        Discrete,
        Continuous,
    }

    /// <summary>
    /// Looked up again until something is found, then kept. Keeping it matters for a
    /// FigureAnimator, which holds raised flags itself: a new one at each access would lose them.
    /// </summary>
    private ParameterAnimator? Animator =>
        field ??= SceneObject.Get<ParameterAnimator>() ?? FigureAnimator.Of(SceneObject);

    /// <summary>The layers, then the parameters: the order in which their values travel.</summary>
    private IEnumerable<SynchronizedValue> Values => _layers.Concat<SynchronizedValue>(_parameters);

    public void Bind(NetworkEsse esse) => _esse = esse;

    public IReadOnlyList<SynchronizedLayer> GetSynchronizedLayers() => _layers;

    public IReadOnlyList<SynchronizedParameter> GetSynchronizedParameters() => _parameters;

    /// <summary>
    /// True also for a layer that is listed as Disabled, which GetLayerSynchronizeType cannot tell
    /// from one that is not listed.
    /// </summary>
    public bool DoesLayerSynchronizeTypeExist(int layerIndex) => FindLayer(layerIndex) is not null;

    public bool DoesParameterSynchronizeTypeExist(string name) => FindParameter(name) is not null;

    public SynchronizeType GetLayerSynchronizeType(int layerIndex) =>
        FindLayer(layerIndex)?.SynchronizeType ?? SynchronizeType.Disabled;

    public SynchronizeType GetParameterSynchronizeType(string name) =>
        FindParameter(name)?.SynchronizeType ?? SynchronizeType.Disabled;

    /// <summary>
    /// Disabling keeps the entry, so the places of the later values do not shift. Setting the same
    /// type again still makes the next Send reset the samples and repeat the types.
    /// </summary>
    public void SetLayerSynchronized(int layerIndex, SynchronizeType synchronizeType)
    {
        if (FindLayer(layerIndex) is not { } layer)
            _layers.Add(layer = new(layerIndex));
        layer.SynchronizeType = synchronizeType;
        _haveTypesChanged = true;
        GroupByType();
    }

    /// <summary>A parameter that is listed already keeps its type.</summary>
    public void SetParameterSynchronized(string name, ParameterType type, SynchronizeType synchronizeType)
    {
        if (FindParameter(name) is not { } parameter)
            _parameters.Add(parameter = new(name, type));
        parameter.SynchronizeType = synchronizeType;
        _haveTypesChanged = true;
        GroupByType();
    }

    public void Send(StreamWriter writer, MessageInfo info)
    {
        if (Animator is not { } animator)
            return;
        if (_haveTypesChanged)
        {
            _haveTypesChanged = false;
            // Samples gathered under the old types have another number or order of values per
            // frame, and would be played into the wrong ones.
            _samples.Reset();
            // Disabled values are included, to keep the places. A continuous layer followed by a
            // discrete parameter gives [2, 1].
            writer.SendNext(Values.Select(value => (byte)value.SynchronizeType).ToArray());
        }
        _samples.Serialize(writer);
        // A trigger is sent as whether it was raised since the last Send, not as its present
        // state, which may have been used up by now.
        foreach (var value in _discrete)
            writer.SendNext(TriggerName(value) is { } name ? _raisedTriggers.Contains(name) : value.Read(animator));
        _raisedTriggers.Clear();
    }

    public void Receive(StreamReader reader, MessageInfo info)
    {
        if (Animator is not { } animator)
            return;
        if (reader.PeekNext() is byte[])
        {
            // Zip stops at the shorter side: with three values here and two bytes received, the
            // third keeps its type.
            foreach (var (value, type) in Values.Zip(reader.ReceiveNext<byte[]>()))
                value.SynchronizeType = (SynchronizeType)type;
            // Must come before the loop below, which would otherwise match the values against the
            // old grouping.
            GroupByType();
        }
        _samples.Deserialize(reader);
        foreach (var value in _discrete)
        {
            // A value of the wrong kind stays in the reader and ends the loop, because the places
            // of those after it can no longer be relied on.
            if (reader.IsAtEnd || !ApplyDiscrete(animator, value, reader.PeekNext()))
                return;
            reader.ReceiveNext();
        }
    }

    protected override void EachFrame()
    {
        if (_esse is null || Animator is not { } animator)
            return;
        if (_esse.IsAgent)
            Sample(animator);
        else
            PlaySample(animator);
    }

    private void Sample(ParameterAnimator animator)
    {
        // With two continuous values a frame offers two objects, and PlaySample takes two a frame
        // in the same order.
        foreach (var value in _continuous)
            _samples.SendNext(value.Read(animator));
        foreach (var value in _discrete)
        {
            // Reading may use the trigger up: FigureAnimator.GetBool removes the raised flag. The
            // result is therefore stored at once.
            if (TriggerName(value) is { } name && animator.GetBool(name))
                _raisedTriggers.Add(name);
        }
    }

    private void PlaySample(ParameterAnimator animator)
    {
        // The agent moves the object. An entity that still waits for its roles may yet be ours.
        if (_esse!.agent is not null)
            animator.AppliesRootMotion = false;
        // Without samples the animator keeps its last values.
        if (!_samples.HasQueuedObjects())
            return;
        // A value that does not fit is still taken from the queue, so the ones after it stay in
        // step.
        foreach (var value in _continuous)
            value.TryWrite(animator, _samples.ReceiveNext());
    }

    private static bool ApplyDiscrete(ParameterAnimator animator, SynchronizedValue value, object? received)
    {
        if (TriggerName(value) is not { } name)
            return value.TryWrite(animator, received);
        // False is accepted but leaves the animator alone; only a value that is not a boolean
        // counts as a mismatch.
        if (received is true)
            animator.SetTrigger(name);
        return received is bool;
    }

    private static string? TriggerName(SynchronizedValue value) =>
        value is SynchronizedParameter { Type: ParameterType.Trigger } trigger ? trigger.Name : null;

    /// <summary>Called whenever a type has changed, so that a frame allocates no query.</summary>
    private void GroupByType()
    {
        // Keeps the order of Values, on which both ends rely.
        _discrete = [.. Values.Where(value => value.SynchronizeType == SynchronizeType.Discrete)];
        _continuous = [.. Values.Where(value => value.SynchronizeType == SynchronizeType.Continuous)];
    }

    private SynchronizedLayer? FindLayer(int layerIndex) => _layers.Find(layer => layer.LayerIndex == layerIndex);

    private SynchronizedParameter? FindParameter(string name) => _parameters.Find(parameter => parameter.Name == name);

    public abstract class SynchronizedValue
    {
        public SynchronizeType SynchronizeType { get; internal set; }

        internal abstract object Read(ParameterAnimator animator);

        /// <summary>False for a value of another kind.</summary>
        internal abstract bool TryWrite(ParameterAnimator animator, object? value);
    }

    public sealed class SynchronizedLayer(int layerIndex) : SynchronizedValue
    {
        public int LayerIndex => layerIndex;

        internal override object Read(ParameterAnimator animator) => animator.GetLayerWeight(layerIndex);

        internal override bool TryWrite(ParameterAnimator animator, object? value)
        {
            if (value is float weight)
                animator.SetLayerWeight(layerIndex, weight);
            return value is float;
        }
    }

    public sealed class SynchronizedParameter(string name, ParameterType type) : SynchronizedValue
    {
        public string Name => name;
        public ParameterType Type => type;

        internal override object Read(ParameterAnimator animator) =>
            type switch
            {
                ParameterType.Float => animator.GetFloat(name),
                ParameterType.Int => animator.GetInteger(name),
                _ => animator.GetBool(name),
            };

        internal override bool TryWrite(ParameterAnimator animator, object? value)
        {
            // The kinds must match exactly: an int 3 for a Float parameter returns false and
            // changes nothing. Discrete triggers do not come here, since ApplyDiscrete raises them
            // itself.
            switch (type, value)
            {
                case (ParameterType.Float, float number):
                    animator.SetFloat(name, number);
                    return true;
                case (ParameterType.Int, int number):
                    animator.SetInteger(name, number);
                    return true;
                case (ParameterType.Bool or ParameterType.Trigger, bool flag):
                    animator.SetBool(name, flag);
                    return true;
                default:
                    return false;
            }
        }
    }
}
