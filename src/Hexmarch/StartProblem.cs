namespace Hexmarch;

using Hexmarch.Engine;

/// <summary>
/// Why the program cannot start, as one sentence for the player. The sentences stand here and not in the content, which
/// may be what is missing.
/// </summary>
public sealed record StartProblem(string English, string Chinese)
{
    public static readonly StartProblem NoDisplay = new(
        "Hexmarch found no screen to open its window on.",
        "Hexmarch 找不到可以打开窗口的屏幕。"
    );

    public static readonly StartProblem NoOpenGl = new(
        "Hexmarch needs OpenGL 3.3: please install or update your graphics driver.",
        "Hexmarch 需要 OpenGL 3.3，请安装或更新显卡驱动。"
    );

    private const int DiskFullOnUnix = 28;
    private const int DiskFullOnWindows = unchecked((int)0x80070070);

    private static FileStream? _lock;

    /// <summary>
    /// Null when no other game uses the data folder. Each game keeps its stores in memory and writes them whole, so the
    /// second would undo what the first one saves. The lock ends with the process.
    /// </summary>
    public static StartProblem? OfSecondGame()
    {
        var folder = Machine.DataFolder;
        try
        {
            _lock = SafeFile.Lock(Path.Combine(folder, "lock"));
            return null;
        }
        catch (IOException)
        {
            return new(
                $"Hexmarch is already running with the data in \"{folder}\". Another player needs another folder in HEXMARCH_DATA.",
                $"Hexmarch 已在运行，正在使用“{folder}”中的数据。另一位玩家请用 HEXMARCH_DATA 指定其他文件夹。"
            );
        }
    }

    /// <summary>The start needs a file that cannot be read, mostly since another program keeps it for itself.</summary>
    public static StartProblem OfFile(string path) =>
        new(
            $"Hexmarch cannot read \"{path}\". If another program is using it, close that program and start Hexmarch again.",
            $"Hexmarch 无法读取“{path}”。如果另一个程序正在使用它，请关闭该程序，然后重新启动 Hexmarch。"
        );

    /// <summary>Tells the player, and gives the program's exit code.</summary>
    public int Report(bool mayShowWindow)
    {
        var isChinese = Machine.Language.StartsWith("zh", StringComparison.OrdinalIgnoreCase);
        var sentence = isChinese ? Chinese : English;
        Console.Error.WriteLine(sentence);
        // There a game is started by a double click, and nobody sees the console.
        if (mayShowWindow && !OperatingSystem.IsLinux())
            Desktop.ShowError("Hexmarch", sentence);
        return 1;
    }

    /// <summary>Null when the content is there.</summary>
    public static StartProblem? OfContent()
    {
        var folder = Machine.ContentFolder;
        if (File.Exists(Path.Combine(folder, "manifest.json")))
            return null;
        return new(
            $"Hexmarch cannot find its content in \"{folder}\": please copy the game's whole folder again.",
            $"Hexmarch 在“{folder}”中找不到游戏内容，请重新复制完整的游戏文件夹。"
        );
    }

    /// <summary>Null when the data folder can be written. It is made first, if need be.</summary>
    public static StartProblem? OfDataFolder()
    {
        var folder = Machine.DataFolder;
        try
        {
            Directory.CreateDirectory(folder);
            var probe = Path.Combine(folder, Path.GetRandomFileName());
            using var file = File.Create(probe, bufferSize: 1, FileOptions.DeleteOnClose);
            file.WriteByte(0);
            return null;
        }
        catch (IOException error) when (error.HResult is DiskFullOnUnix or DiskFullOnWindows)
        {
            return new(
                $"The disk is full, so Hexmarch cannot save to \"{folder}\": please free some space.",
                $"磁盘已满，Hexmarch 无法写入“{folder}”，请先释放一些空间。"
            );
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return new(
                $"Hexmarch cannot save to \"{folder}\": please make it writable, or name another folder in HEXMARCH_DATA.",
                $"Hexmarch 无法写入“{folder}”，请开放写入权限，或用 HEXMARCH_DATA 指定其他文件夹。"
            );
        }
    }
}
