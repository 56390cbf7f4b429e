namespace Kiv.Halvex.Logic;

using Hexmarch;

/// <summary>
/// Samples a few values many times between two sends, and plays them back on the other side. Every sample has the same
/// number of values; the receiver repeats the last one until more arrive.
/// </summary>
/// <param name="sampleRate">Samples a second, at most.</param>
/// <param name="clock">The clock of the main loop.</param>
public sealed class StreamQueue(int sampleRate, GameClock clock)
{
    private const int Unknown = -1;

    private readonly List<object?> _objects = [];
    private int _sampleCount,
        _objectsPerSample = Unknown,
        _nextIndex = Unknown;
    private double _lastSampleTime = double.NegativeInfinity;
    private long _lastFrame = Unknown;
    private bool _isWriting;

    public bool HasQueuedObjects() => _nextIndex != Unknown;

    /// <summary>The values of one frame are one sample. Those of a frame that comes too early are dropped.</summary>
    public void SendNext(object? value)
    {
        if (clock.Frame != _lastFrame)
            BeginSample();
        _lastFrame = clock.Frame;
        if (_isWriting)
            _objects.Add(value);
    }

    public void Serialize(StreamWriter writer)
    {
        if (_objects.Count > 0 && _objectsPerSample < 0)
            _objectsPerSample = _objects.Count;
        writer.SendNext(_sampleCount);
        writer.SendNext(_objectsPerSample);
        _objects.ForEach(writer.SendNext);
        _objects.Clear();
        _sampleCount = 0;
    }

    public void Deserialize(StreamReader reader)
    {
        _objects.Clear();
        _nextIndex = Unknown;
        _sampleCount = reader.ReceiveNext<int>();
        _objectsPerSample = reader.ReceiveNext<int>();
        var count = _objectsPerSample > 0 ? (long)_sampleCount * _objectsPerSample : 0;
        while (_objects.Count < count)
            _objects.Add(reader.ReceiveNext());
        if (_objects.Count > 0)
            _nextIndex = 0;
    }

    /// <summary>Null when nothing was received.</summary>
    public object? ReceiveNext()
    {
        if (!HasQueuedObjects())
            return null;
        if (_nextIndex >= _objects.Count)
            _nextIndex -= _objectsPerSample;
        return _objects[_nextIndex++];
    }

    public void Reset()
    {
        _objects.Clear();
        _sampleCount = 0;
        _objectsPerSample = Unknown;
        _nextIndex = Unknown;
        _lastSampleTime = double.NegativeInfinity;
        _lastFrame = Unknown;
    }

    private void BeginSample()
    {
        _isWriting = clock.RealTime >= _lastSampleTime + 1.0 / sampleRate;
        if (!_isWriting)
            return;
        if (_sampleCount == 1)
            _objectsPerSample = _objects.Count;
        if (_sampleCount > 1 && _objects.Count / _sampleCount != _objectsPerSample)
        {
            PlatformLog.Warning("The number of values sent through a StreamQueue must be the same in every frame");
            PlatformLog.Warning(
                $"Objects in List: {_objects.Count} / Sample Count: {_sampleCount} = {_objects.Count / _sampleCount} != {_objectsPerSample}"
            );
        }
        _sampleCount++;
        _lastSampleTime = clock.RealTime;
    }
}
