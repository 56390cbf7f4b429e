namespace Game;

using System.Globalization;
using System.Text;
using Hexmarch;
using Kiv;
using MessagePack;

/// <summary>
/// The last two minutes of an online match: a few of its hashed states, and every frame with its commands. When the peers' hashes
/// differ, each peer writes its own, and "matches compare" finds the first difference.
/// </summary>
public sealed class DesyncReport
{
    private const int KeptFrames = 600;

    /// <summary>
    /// The hash leaves much out, such as marching troops, so the cause of a desync may lie a minute back. Of older states one in ten seconds
    /// is kept: a state is large, and a room host has hundreds of matches.
    /// </summary>
    private const int FramesBetweenOldStates = 50;
    private const int LatestStates = 5;
    private const int KeptFiles = 10;

    /// <summary>
    /// Bytes of the packed commands that a report holds, the latest ones. Usual ones have a tenth of it. All matches of a room host wait
    /// for a report, and a changed client can fill its commands with 200,000 empty maps.
    /// </summary>
    private const int LargestCommands = 16 << 10;
    private const string FileNames = "desync-*.txt";

    /// <param name="Commands">Packed: thousands of empty maps in a command of a changed client take a hundred times as much memory as objects.</param>
    private sealed record PlayedFrame(int Number, byte[] Commands)
    {
        /// <summary>-1 in a catch-up, which does not count.</summary>
        public int Drawn { get; set; } = -1;
    }

    private readonly Queue<MatchState> _latestStates = EmptyStates(LatestStates),
        _oldStates = EmptyStates(KeptFrames / FramesBetweenOldStates);
    private readonly Queue<PlayedFrame> _frames = [];
    private PlayedFrame? _lastFrame;
    private bool _isWritten;

    public void AddFrame(int frame, object?[] commands)
    {
        if (_frames.Count == KeptFrames)
            _frames.Dequeue();
        _lastFrame = new(frame, MessagePackSerializer.Serialize(commands));
        _frames.Enqueue(_lastFrame);
    }

    /// <param name="drawn">The count of random numbers that the frame's commands and step have drawn.</param>
    public void EndFrame(int drawn) => _lastFrame?.Drawn = drawn;

    public void AddState(int frame, GameLogicModule logic)
    {
        var states = frame % FramesBetweenOldStates == 0 ? _oldStates : _latestStates;
        var state = states.Dequeue();
        state.Take(frame, logic);
        states.Enqueue(state);
    }

    /// <summary>
    /// Writes "desync-FRAME.txt" into the data folder, once a match, unless there are enough of the last hour. Call it between two frames.
    /// </summary>
    /// <param name="writer">The user, or the room on a room host.</param>
    public void Write(int frame, string writer)
    {
        if (_isWritten)
            return;
        _isWritten = true;
        try
        {
            Directory.CreateDirectory(Machine.DataFolder);
            // All matches of a room host wait for each report, and one address can falsify a hundred of them at once.
            if (FileTools.CountNewest(Machine.DataFolder, FileNames, TimeSpan.FromHours(1)) >= KeptFiles)
                return;
            using var file = CreateFile(frame);
            file.Write(Encoding.UTF8.GetBytes(Describe(writer)));
            PlatformLog.Warning($"The match is out of sync at frame {frame}; its last states are in {file.Name}");
            FileTools.KeepNewest(Machine.DataFolder, FileNames, KeptFiles);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "The report of a desync cannot be written");
        }
    }

    private static Queue<MatchState> EmptyStates(int count) =>
        new(Enumerable.Range(0, count).Select(_ => new MatchState()));

    private string Describe(string writer)
    {
        var text = new StringBuilder($"written by {writer}, version {Machine.Version}");
        var unwritten = _frames.Sum(frame => frame.Commands.Length) - LargestCommands;
        var states = _oldStates
            .Concat(_latestStates)
            .Where(state => state.Frame >= 0)
            .ToDictionary(state => state.Frame);
        foreach (var frame in _frames)
        {
            text.Append(CultureInfo.InvariantCulture, $"\n\nframe {frame.Number} randomNumbers={frame.Drawn}");
            if (unwritten > 0)
            {
                text.Append(CultureInfo.InvariantCulture, $"\ncommand left out, {frame.Commands.Length} bytes");
                unwritten -= frame.Commands.Length;
            }
            else
            {
                foreach (var command in MessagePackSerializer.Deserialize<object?[]>(frame.Commands))
                    text.Append("\ncommand ").Append(Describe(command));
            }
            if (states.TryGetValue(frame.Number, out var state))
                state.WriteTo(text);
        }
        return text.Append('\n').ToString();
    }

    private static string Describe(object? command) =>
        PlayerAction.FromFrame(command as object?[]) is { } known
            ? $"side {known.id} {known.action} {MessagePackSerializer.SerializeToJson(known.data)}"
            : "unknown";

    /// <summary>Another peer in the same folder may have a report of the same frame.</summary>
    private static FileStream CreateFile(int frame)
    {
        for (var number = 1; ; number++)
        {
            var name = number == 1 ? $"desync-{frame}.txt" : $"desync-{frame}-{number}.txt";
            var path = Path.Combine(Machine.DataFolder, name);
            try
            {
                return new(path, FileMode.CreateNew, FileAccess.Write, FileShare.Read);
            }
            catch (IOException) when (File.Exists(path)) { }
        }
    }
}
