namespace Game.Spaces;

using global::Core;
using Game.Managers;
using Hexmarch;
using Kiv;
using MessagePack;

/// <summary>
/// Keeps the record of a running battle on the disk: when the program ends before the battle does, whatever the reason,
/// the next login finds it and puts the battle among the replays. The file holds the player, the record's description,
/// and the commands of each frame. A thread of its own writes, so no frame of the game waits for the disk.
/// </summary>
internal sealed class RunningRecord
{
    private const string Ending = ".running";
    private const float FrameSeconds = 0.2f;

    /// <summary>How much of the battle a power cut may cost, and the time that the disk takes.</summary>
    private static readonly TimeSpan Interval = TimeSpan.FromSeconds(1);

    private readonly string _path;
    private readonly string _player = GameSingleManager.single.GetUserId();
    private readonly string _description;
    private readonly RecordModule _record;
    private readonly ManualResetEventSlim _isOver = new();
    private readonly Thread _writer;

    /// <param name="description">from <see cref="MatchRecord.Describe"/></param>
    public RunningRecord(Json description, RecordModule record)
    {
        _path = Global.RecordWithId(description["id"].Int) + Ending;
        _description = description.ToString();
        _record = record;
        _writer = new(Write) { IsBackground = true, Name = "record of the running battle" };
        _writer.Start();
    }

    /// <param name="isKept">The program ends: the battle is for the next login.</param>
    public void Close(bool isKept)
    {
        _isOver.Set();
        _writer.Join();
        if (!isKept)
            SafeFile.Delete(_path);
    }

    /// <summary>Moves the battles that this player could not end to the replays.</summary>
    public static void SaveInterrupted()
    {
        var folder = Path.GetDirectoryName(Global.RecordWithId(0))!;
        if (!Directory.Exists(folder))
            return;
        foreach (var path in Directory.GetFiles(folder, $"*{Ending}"))
        {
            try
            {
                if (TrySave(path))
                    SafeFile.Delete(path);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                PlatformLog.Error(error, "an interrupted battle could not be saved");
            }
        }
    }

    /// <summary>False when it is another player's.</summary>
    private static bool TrySave(string path)
    {
        var reader = new MessagePackReader(File.ReadAllBytes(path));
        var frames = new List<object?>();
        var description = Json.Missing;
        try
        {
            if (reader.ReadString() != GameSingleManager.single.GetUserId())
                return false;
            description = Json.Parse(reader.ReadString() ?? "");
            while (!reader.End)
                frames.Add(MessagePackSerializer.Deserialize<object?[]>(ref reader));
        }
        catch (Exception error)
            when (error is MessagePackSerializationException or EndOfStreamException or FormatException)
        {
            // The program ended while it was writing this, or a power cut has damaged it.
        }
        if (frames.Count > 0)
        {
            // Like all others, it has the time of its end.
            description["timestamp"] = DateTools.GetTime(File.GetLastWriteTimeUtc(path));
            var outcome = new MatchOutcome(Status: null, Score: 0, frames.Count * FrameSeconds);
            MatchRecord.Save(description, outcome, [.. frames]);
        }
        return true;
    }

    private void Write()
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(_path)!);
            using var file = new FileStream(_path, FileMode.Create, FileAccess.Write, FileShare.Read);
            MessagePackSerializer.Serialize(file, _player);
            MessagePackSerializer.Serialize(file, _description);
            var next = 0;
            var isLast = false;
            while (!isLast)
            {
                isLast = _isOver.Wait(Interval);
                var first = next;
                for (; _record.GetFrame(next) is { } commands; next++)
                    MessagePackSerializer.Serialize(file, commands);
                if (next > first)
                    file.Flush(flushToDisk: true);
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the running battle is not kept on the disk");
        }
    }
}
