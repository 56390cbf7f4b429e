namespace Hexmarch;

using System.Globalization;

/// <summary>
/// The log as "log.txt" in the data folder, for players who have no console. The one before it is kept as
/// "log-old.txt", and older ones as "log-old-2.txt" and so on. The program starts it.
/// </summary>
public sealed class LogFile : IDisposable
{
    private const string FileName = "log.txt";
    private const string TimeFormat = "yyyy-MM-dd HH:mm:ss.fff";

    private readonly Lock _gate = new();
    private readonly string _folder;
    private readonly long _maxLength;
    private readonly int _olderLogs;
    private StreamWriter _file;

    /// <param name="maxLength">The file is replaced when it has grown to this many bytes.</param>
    /// <param name="olderLogs">How many are kept beside it.</param>
    public LogFile(string folder, long maxLength = 10_000_000, int olderLogs = 1)
    {
        _folder = folder;
        _maxLength = maxLength;
        _olderLogs = olderLogs;
        _file = Replace();
        PlatformLog.Sink += Write;
    }

    /// <summary>From now on every line of the log, and the exception that ends the program, is in the file.</summary>
    public static void Start()
    {
        try
        {
            var file = new LogFile(Machine.DataFolder);
            AppDomain.CurrentDomain.UnhandledException += (_, crash) =>
                file.Write(Severity.Error, $"The program ends: {crash.ExceptionObject}");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"There will be no log file: {error.Message}");
        }
    }

    /// <summary>Where the last run's log is once this run has begun its own.</summary>
    public static string OldPath => Path.Combine(Machine.DataFolder, NameOf(age: 1));

    /// <summary>Before <see cref="Start"/>: ends the last run's log with an error that it could not write itself.</summary>
    public static void AddLastLine(DateTime time, string text)
    {
        var line = $"{time.ToString(TimeFormat, CultureInfo.InvariantCulture)} {Severity.Error}: {text}";
        File.AppendAllText(Path.Combine(Machine.DataFolder, FileName), line + Environment.NewLine);
    }

    public void Dispose()
    {
        PlatformLog.Sink = (PlatformLog.Sink - Write)!;
        // Every line is written already. What a full disk has not taken would fail here once more, and hide why the program ends.
        lock (_gate)
            _file.BaseStream.Dispose();
    }

    private void Write(Severity level, string text)
    {
        var time = Machine.Calendar.GetLocalNow().ToString(TimeFormat, CultureInfo.InvariantCulture);
        lock (_gate)
        {
            try
            {
                _file.WriteLine($"{time} {level}: {PlatformLog.WithoutMarkup(text)}");
                if (_file.BaseStream.Length < _maxLength)
                    return;
                _file.Dispose();
                _file = Replace();
            }
            catch (Exception error)
                when (error is IOException or UnauthorizedAccessException or ObjectDisposedException)
            {
                // A full disk must not stop the game. The console still has the line.
            }
        }
    }

    private StreamWriter Replace()
    {
        Directory.CreateDirectory(_folder);
        var path = Path.Combine(_folder, FileName);
        try
        {
            for (var age = _olderLogs; age > 0; age--)
            {
                var younger = Path.Combine(_folder, NameOf(age - 1));
                if (File.Exists(younger))
                    SafeFile.Move(younger, Path.Combine(_folder, NameOf(age)));
            }
        }
        catch (IOException)
        {
            // Another program keeps one of them open. The new lines follow the former ones, unless these fill the file.
        }
        var isFull = new FileInfo(path) is { Exists: true } former && former.Length >= _maxLength;
        // Each line is handed to the system at once: what a crash leaves unwritten is what one looks for.
        return new(
            new FileStream(
                path,
                isFull ? FileMode.Create : FileMode.Append,
                FileAccess.Write,
                FileShare.ReadWrite | FileShare.Delete,
                bufferSize: 0
            )
        )
        {
            AutoFlush = true,
        };
    }

    private static string NameOf(int age) =>
        age switch
        {
            0 => FileName,
            1 => "log-old.txt",
            _ => $"log-old-{age}.txt",
        };
}
