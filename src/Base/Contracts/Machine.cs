namespace Hexmarch;

using System.Reflection;

/// <summary>
/// Facts about this process and the machine that it runs on. Start-up and tests may state them otherwise.
/// </summary>
public static class Machine
{
    private static string? _dataFolder;
    private static string? _contentFolder;
    private static string? _deviceId;

    /// <summary>The game's version, as players see it.</summary>
    public static string Version { get; set; } = Assembly.GetEntryAssembly()?.GetName().Version?.ToString(3) ?? "0.0.0";
    public static string Platform { get; set; } = DetectPlatform();
    public static string DeviceModel { get; set; } = Environment.MachineName;

    /// <summary>The user's language as "zh_CN" or the like; empty when the machine reports none.</summary>
    public static string Language { get; set; } =
        Environment.GetEnvironmentVariable("LC_ALL") ?? Environment.GetEnvironmentVariable("LANG") ?? "";
    public static IReadOnlyList<string> CommandLine { get; set; } = Environment.GetCommandLineArgs()[1..];

    /// <summary>Tells the date and the time of day.</summary>
    public static TimeProvider Calendar { get; set; } = TimeProvider.System;

    /// <summary>No window, no sound: the room host and most tests.</summary>
    public static bool Headless { get; set; }

    /// <summary>
    /// The folder of saved data. HEXMARCH_DATA names another place, for a second game beside the first.
    /// </summary>
    public static string DataFolder
    {
        get =>
            _dataFolder ??= Environment.GetEnvironmentVariable("HEXMARCH_DATA") is { Length: > 0 } named
                ? Path.GetFullPath(named)
                : Path.Combine(
                    Environment.GetFolderPath(
                        Environment.SpecialFolder.LocalApplicationData,
                        Environment.SpecialFolderOption.DoNotVerify
                    ),
                    "Hexmarch"
                );
        set
        {
            _dataFolder = value;
            _deviceId = null;
        }
    }

    /// <summary>
    /// Where the game's own content lies, read only: "content" beside the program, or build/content of the folder that
    /// it was built in.
    /// </summary>
    public static string ContentFolder
    {
        get => _contentFolder ??= FindContent();
        set => _contentFolder = value;
    }

    /// <summary>
    /// A random id, generated at the first start and stored. It identifies the device and reveals nothing about it.
    /// </summary>
    public static string DeviceId
    {
        get => _deviceId ??= ReadOrDrawId(Path.Combine(DataFolder, "device"));
        set => _deviceId = value;
    }

    private static string ReadOrDrawId(string file)
    {
        if (File.Exists(file) && File.ReadAllText(file).Trim() is { Length: 32 } known)
            return known;
        var id = Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, id);
        return id;
    }

    private static string FindContent()
    {
        var beside = Path.Combine(AppContext.BaseDirectory, "content");
        for (
            var folder = new DirectoryInfo(AppContext.BaseDirectory);
            folder is not null && !Directory.Exists(beside);
            folder = folder.Parent
        )
        {
            if (Path.Combine(folder.FullName, "build", "content") is var built && Directory.Exists(built))
                return built;
        }

        return beside;
    }

    private static string DetectPlatform()
    {
        if (OperatingSystem.IsWindows())
            return "Windows";
        if (OperatingSystem.IsMacOS())
            return "Mac";
        return "Linux";
    }
}
