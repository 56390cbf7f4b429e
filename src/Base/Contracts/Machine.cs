namespace Hexmarch;

using System.Reflection;
using System.Text;

/// <summary>
/// Facts about this process and the machine that it runs on. Start-up code and tests may override them.
/// </summary>
public static class Machine
{
    private const int IdLength = 32;

    private static string? _dataFolder;
    private static string? _contentFolder;
    private static string? _deviceId;

    /// <summary>The game's version, as players see it.</summary>
    public static string Version { get; set; } = Assembly.GetEntryAssembly()?.GetName().Version?.ToString(3) ?? "0.0.0";

    /// <summary>The same as one number: 10300 for 1.3.0.</summary>
    public static int VersionNumber
    {
        get
        {
            var version = System.Version.Parse(Version);
            return version.Major * 10_000 + version.Minor * 100 + version.Build;
        }
    }

    public static string Platform { get; set; } = DetectPlatform();
    public static string DeviceModel { get; set; } = Environment.MachineName;

    /// <summary>The user's language as "zh_CN" or the like; empty when the machine reports none.</summary>
    public static string Language { get; set; } =
        Environment.GetEnvironmentVariable("LC_ALL") ?? Environment.GetEnvironmentVariable("LANG") ?? "";
    public static IReadOnlyList<string> CommandLine { get; set; } = Environment.GetCommandLineArgs()[1..];

    /// <summary>The source of the date and the time of day.</summary>
    public static TimeProvider Calendar { get; set; } = TimeProvider.System;

    /// <summary>No window, no sound: the room host and most tests.</summary>
    public static bool Headless { get; set; }

    /// <summary>
    /// The folder of saved data. HEXMARCH_DATA overrides it, so that a second game can run on the same machine.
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
    /// The read-only content folder: "content" next to the executable, else build/content of the checkout that it was
    /// built in.
    /// </summary>
    public static string ContentFolder
    {
        get => _contentFolder ??= FindContent();
        set => _contentFolder = value;
    }

    /// <summary>The checkout whose content the game shows; null for a published game, which has no sources.</summary>
    public static string? Checkout
    {
        get
        {
            var folder = Path.GetFullPath(Path.Combine(ContentFolder, "..", ".."));
            return File.Exists(Path.Combine(folder, "Hexmarch.slnx")) ? folder : null;
        }
    }

    /// <summary>
    /// A random id, generated at the first start and stored. It identifies the device and reveals nothing about it.
    /// </summary>
    public static string DeviceId
    {
        get => _deviceId ??= ReadOrCreateId(Path.Combine(DataFolder, "device"));
        set => _deviceId = value;
    }

    private static string ReadOrCreateId(string file)
    {
        // After a power cut a file may have its length, but only zero bytes.
        if (
            File.Exists(file)
            && Encoding.UTF8.GetString(SafeFile.Read(file)).Trim() is { Length: IdLength } known
            && known.All(char.IsAsciiLetterOrDigit)
        )
        {
            return known;
        }
        var id = IdOfTheOnlyProfile() ?? Guid.NewGuid().ToString("N");
        try
        {
            SafeFile.Write(file, Encoding.UTF8.GetBytes(id));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the device's id could not be saved");
        }
        return id;
    }

    /// <summary>
    /// The offline profile's file name begins with the id, so that a damaged id does not cost the player the profile.
    /// </summary>
    private static string? IdOfTheOnlyProfile()
    {
        if (!Directory.Exists(DataFolder))
            return null;
        var profiles = Directory.GetFiles(DataFolder, "*localPlayerCache");
        return profiles.Length == 1 && Path.GetFileName(profiles[0]) is { Length: > IdLength } name
            ? name[..IdLength]
            : null;
    }

    private static string FindContent()
    {
        var installed = Path.Combine(AppContext.BaseDirectory, "content");
        for (
            var folder = new DirectoryInfo(AppContext.BaseDirectory);
            folder is not null && !Directory.Exists(installed);
            folder = folder.Parent
        )
        {
            var built = Path.Combine(folder.FullName, "build", "content");
            if (Directory.Exists(built))
                return built;
        }

        return installed;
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
