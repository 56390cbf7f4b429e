namespace Core;

public readonly record struct FrameRecord(int Index, object?[] Data);

public sealed class RecordData
{
    public readonly List<FrameRecord> Frames = [];
}

/// <summary>
/// The replay data of a match: the frames that are being recorded, and a finished record that is played back. A whole
/// record is an array with one command list a frame, from frame 0 without gaps. Frames are recorded on the thread that
/// plays them and read on others.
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

    /// <summary>Begins a recording; a former one is dropped.</summary>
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

    /// <summary>
    /// Takes a whole record to play back. What is no command list counts as a frame without commands.
    /// </summary>
    public void Load(object?[]? data)
    {
        var playback = new RecordData();
        foreach (var frame in data ?? [])
            playback.Frames.Add(new(playback.Frames.Count, frame as object?[] ?? []));
        lock (_lock)
            _playback = playback;
    }

    /// <summary>Frames of the loaded record.</summary>
    public int Count()
    {
        lock (_lock)
            return _playback?.Frames.Count ?? 0;
    }

    /// <summary>Whether the loaded record has the frame; the recording does not count.</summary>
    public bool HasFrame(int index) => index >= 0 && index < Count();

    /// <summary>The frame's commands from the loaded record, behind its end from the recording, else none.</summary>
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
