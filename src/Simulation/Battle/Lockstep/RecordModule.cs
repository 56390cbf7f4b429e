namespace Core;

public readonly record struct FrameRecord(int Index, object?[] Data);

public sealed class RecordData
{
    public readonly List<FrameRecord> Frames = [];
}

/// <summary>
/// The replay data of a match: the current recording, and a loaded record for playback. A record is an array with one
/// command list per frame, from frame 0 without gaps. Frames are recorded on the thread that plays them and read on
/// other threads.
/// </summary>
public sealed class RecordModule : ModuleBase
{
    private readonly Lock _lock = new();
    private RecordData? _recording;
    private RecordData? _playback;
    private int _currentIndex;

    public override string Key => "Record";
    public override int Priority => 30;

    public override void OnInit() => _currentIndex = 0;

    public override void OnDestroy()
    {
        lock (_lock)
            _recording = _playback = null;
    }

    /// <summary>Starts a new recording and drops the previous one.</summary>
    public void Create()
    {
        lock (_lock)
        {
            _recording = new();
            _currentIndex = 0;
        }
    }

    public void RecordFrame(object?[] data)
    {
        lock (_lock)
            _recording?.Frames.Add(new(_currentIndex++, data));
    }

    /// <summary>The whole recording so far.</summary>
    public object?[] GetData()
    {
        lock (_lock)
            return _recording is null ? [] : [.. _recording.Frames.Select(frame => frame.Data)];
    }

    /// <summary>Loads a record for playback. An entry that is not a list becomes a frame without commands.</summary>
    public void Load(object?[]? data)
    {
        var playback = new RecordData();
        foreach (var frame in data ?? [])
            playback.Frames.Add(new(playback.Frames.Count, frame as object?[] ?? []));
        lock (_lock)
            _playback = playback;
    }

    /// <summary>The number of frames in the loaded record.</summary>
    public int Count()
    {
        lock (_lock)
            return _playback?.Frames.Count ?? 0;
    }

    /// <summary>Whether the loaded record has the frame; the recording does not count.</summary>
    public bool HasFrame(int index) => index >= 0 && index < Count();

    /// <summary>
    /// A frame's commands from the loaded record, or else from the recording; null if neither has it.
    /// </summary>
    public object?[]? ReadFrame(int index)
    {
        lock (_lock)
            return Find(_playback, index) ?? Find(_recording, index);
    }

    public object?[]? GetFrame(int index) => ReadFrame(index);

    /// <summary>Does nothing: the battle space stores what <see cref="GetData"/> gives.</summary>
    public void SaveRecord() { }

    private static object?[]? Find(RecordData? record, int index) =>
        record is not null && index >= 0 && index < record.Frames.Count ? record.Frames[index].Data : null;
}
