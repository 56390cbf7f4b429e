namespace Hexmarch.Tests;

using System.Diagnostics;

/// <summary>The real program on a machine that lacks something.</summary>
public sealed class StartProblemTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("hexmarch");

    public void Dispose() => _folder.Delete(recursive: true);

    [Theory]
    [InlineData("HEXMARCH_DATA", "/dev/null/data", "en_US.UTF-8", "cannot save to \"/dev/null/data\"")]
    [InlineData("HEXMARCH_DATA", "/proc", "zh_CN.UTF-8", "无法写入“/proc”")]
    [InlineData("SDL_VIDEO_DRIVER", "dummy", "en_US.UTF-8", "no screen")]
    [InlineData("SDL_OPENGL_LIBRARY", "/no/such/library", "en_US.UTF-8", "needs OpenGL 3.3")]
    public void WhatIsLackingIsSaidInOneSentence(string variable, string value, string language, string sentence)
    {
        var start = StartIn(AppContext.BaseDirectory, language);
        start.Environment[variable] = value;
        ExpectRefusal(start, sentence);
    }

    [Fact]
    public void AProgramCopiedWithoutItsContentSaysWhereItLooked()
    {
        foreach (var file in Directory.EnumerateFiles(AppContext.BaseDirectory, "Hexmarch*"))
            File.Copy(file, Path.Combine(_folder.FullName, Path.GetFileName(file)));
        var content = Path.Combine(_folder.FullName, "content");
        ExpectRefusal(StartIn(_folder.FullName, "en_US.UTF-8"), $"cannot find its content in \"{content}\"");
    }

    [Fact]
    public void ASecondGameOnTheSameDataIsRefused()
    {
        Directory.CreateDirectory(Path.Combine(_folder.FullName, "data"));
        var lockFile = Path.Combine(_folder.FullName, "data", "lock");
        using var first = new FileStream(lockFile, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        ExpectRefusal(StartIn(AppContext.BaseDirectory, "en_US.UTF-8"), "already running");
    }

    [Fact]
    public void AStoreThatAnotherProgramKeepsForItselfStaysAsItIs()
    {
        var store = Path.Combine(
            Directory.CreateDirectory(Path.Combine(_folder.FullName, "data")).FullName,
            "DataCache"
        );
        File.WriteAllText(store, "held");
        using (new FileStream(store, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            ExpectRefusal(StartIn(AppContext.BaseDirectory, "en_US.UTF-8"), $"Hexmarch cannot read \"{store}\"");
        Assert.Equal("held", File.ReadAllText(store));
    }

    private ProcessStartInfo StartIn(string programFolder, string language)
    {
        var start = new ProcessStartInfo(Path.Combine(programFolder, "Hexmarch"))
        {
            RedirectStandardError = true,
            RedirectStandardOutput = true,
        };
        start.Environment["HEXMARCH_DATA"] = Path.Combine(_folder.FullName, "data");
        start.Environment["LC_ALL"] = language;
        // Every desktop sets this. Without it the Wayland library prints a line of its own.
        start.Environment["XDG_RUNTIME_DIR"] = _folder.FullName;
        return start;
    }

    private static void ExpectRefusal(ProcessStartInfo start, string sentence)
    {
        using var program = Process.Start(start)!;
        if (!program.WaitForExit(TimeSpan.FromMinutes(2)))
            program.Kill();
        var lines = program.StandardError.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        Assert.Contains(sentence, Assert.Single(lines));
        Assert.Equal(1, program.ExitCode);
    }
}
