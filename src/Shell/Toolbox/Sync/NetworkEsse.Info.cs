namespace Kiv.Halvex.Logic;

using System.Numerics;
using Kiv.Halvex.Utils;

/// <summary>The values of the views. They travel as a delta, in which nil stands for "as before".</summary>
public sealed partial class NetworkEsse
{
    private object?[]? _lastSentInfo;
    private object?[] _lastReceivedInfo = [];
    private Vector3 _lastPosition;
    private MessageInfo _messageInfo;

    /// <summary>The views, in the order of their values.</summary>
    public List<GameObservable> ObservedComponents { get; } = [];

    public void AttachObservable(GameObservable observable) => ObservedComponents.Add(observable);

    /// <summary>Equal within the hub's tolerances.</summary>
    public static bool AlmostEquals(object? one, object? two) =>
        (one, two) switch
        {
            _ when Equals(one, two) => true,
            (Vector3 a, Vector3 b) => a.AlmostEquals(b, ConnectManager.precisionForVectorSynchronization),
            (Vector2 a, Vector2 b) => a.AlmostEquals(b, ConnectManager.precisionForVectorSynchronization),
            (Quaternion a, Quaternion b) => a.AlmostEquals(b, ConnectManager.precisionForQuaternionSynchronization),
            (float a, float b) => a.AlmostEquals(b, ConnectManager.precisionForFloatSynchronization),
            (object?[] a, object?[] b) => a.Length == b.Length && a.Zip(b, AlmostEquals).All(equal => equal),
            _ => false,
        };

    /// <summary>The next info goes out in full.</summary>
    internal void ForgetSentInfo() => _lastSentInfo = null;

    internal object?[] InitInfo(StreamWriter writer)
    {
        _lastSentInfo = SendInfo(writer);
        _lastPosition = position;
        return SerializeStream(_lastSentInfo);
    }

    /// <summary>Null when nothing is to be sent.</summary>
    internal InfoPart? OnInfoWrite(StreamWriter writer, bool force)
    {
        var isDue = syncMode == Synchronization.Precise || (syncMode == Synchronization.Simulate && force);
        if (!isDue || !IsAgent)
            return null;
        var delta = DeltaCompressionWrite(SendInfo(writer));
        if (Array.TrueForAll(delta, value => value is null) && AlmostEquals(position, _lastPosition))
            return null;
        _lastPosition = position;
        return new(position, Level, SerializeStream(delta));
    }

    internal void OnInfoRead(object?[] delta)
    {
        if (syncMode == Synchronization.Off)
            return;
        if (_lastReceivedInfo.Length != delta.Length)
            _lastReceivedInfo = new object?[delta.Length];
        for (var index = 0; index < delta.Length; index++)
            _lastReceivedInfo[index] = delta[index] ?? _lastReceivedInfo[index];

        _messageInfo.Update(_playedLocalFrame, _playedFrame);
        var reader = new StreamReader(_lastReceivedInfo);
        foreach (var view in ObservedComponents)
            view.Receive(reader, _messageInfo);
    }

    private object?[] SendInfo(StreamWriter writer)
    {
        foreach (var view in ObservedComponents)
            view.Send(writer, _messageInfo);
        return writer.ToArray();
    }

    // The base is what the others have, not the last sample: small changes add up until they are worth sending.
    private object?[] DeltaCompressionWrite(object?[] current)
    {
        if (_lastSentInfo?.Length != current.Length)
            _lastSentInfo = new object?[current.Length];
        for (var index = 0; index < current.Length; index++)
        {
            if (current[index] is null || AlmostEquals(current[index], _lastSentInfo[index]))
                current[index] = null;
            else
                _lastSentInfo[index] = current[index];
        }
        return current;
    }

    private void ResetInfo()
    {
        _lastSentInfo = null;
        _lastReceivedInfo = [];
        _messageInfo = new();
    }
}
