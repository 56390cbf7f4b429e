namespace Hexmarch.Tests.RealProgram;

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text;

/// <summary>
/// The game's own program on a virtual screen of its own. Its input is real X events, sent by xdotool; the
/// project tests/Onlooker, loaded into it, tells what it shows. Dispose it.
/// </summary>
public sealed class GameProcess : IDisposable
{
    private const string AnswerMark = "onlooker: ";

    /// <summary>For one step. Only a game that hangs needs it all, however loaded the machine is.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(8);

    /// <summary>An earlier program's desktop stays open, on a screen that has gone. One of its own gives the window a title bar.</summary>
    private const string MakeDesktop = """
        wineboot --kill
        wine reg add 'HKCU\Software\Wine\Explorer' /v Desktop /d Game /f
        wine reg add 'HKCU\Software\Wine\Explorer\Desktops' /v Game /d 1600x900 /f
        """;

    private static readonly string WineFolder = Path.Combine(Path.GetTempPath(), "hexmarch-wine");

    private readonly Process _screen;
    private readonly Process _game;
    private readonly FileStream? _turn;
    private readonly string _display;
    private readonly Func<string, string> _toPath;
    private readonly BlockingCollection<Json> _answers = [];
    private readonly ConcurrentQueue<string> _output = [];
    private readonly ConcurrentQueue<string> _errors = [];

    /// <summary>The Windows folder of <c>./publish</c>, under Wine.</summary>
    public static GameProcess OnWindows(string dataFolder)
    {
        var program = Path.Combine(Places.Root, "out/publish/win-x64/Hexmarch.exe");
        Assert.True(File.Exists(program), "make the program first: ./publish win-x64");
        return new(OnWine("wine", program), dataFolder, ToWinePath, OnWine("sh", "-c", MakeDesktop));
    }

    /// <summary>Drive Z: is the whole computer.</summary>
    private static string ToWinePath(string path) => $"Z:{path.Replace('/', '\\')}";

    private static ProcessStartInfo OnWine(string program, params IEnumerable<string> arguments) =>
        new(program, arguments)
        {
            Environment =
            {
                // In the checkout, the formatter would go through drive Z:.
                ["WINEPREFIX"] = WineFolder,
                ["WINEDEBUG"] = "-all",
                // A debugger would keep a dead program open.
                ["WINEDLLOVERRIDES"] = "winedbg.exe=",
            },
        };

    /// <param name="preloaded">a native library that is loaded into the program before all others</param>
    public GameProcess(string dataFolder, string preloaded = "")
        : this(
            new(Places.Built("src/Hexmarch", "Hexmarch"))
            {
                Environment =
                {
                    ["SDL_VIDEO_DRIVER"] = "x11",
                    ["XDG_CONFIG_HOME"] = dataFolder,
                    ["LD_PRELOAD"] = preloaded,
                },
            },
            dataFolder,
            toPath: path => path
        ) { }

    private GameProcess(
        ProcessStartInfo start,
        string dataFolder,
        Func<string, string> toPath,
        ProcessStartInfo? preparation = null
    )
    {
        _toPath = toPath;
        _screen = Process.Start(
            new ProcessStartInfo("Xvfb", "-displayfd 1 -screen 0 1600x900x24 -noreset -nolisten tcp")
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            }
        )!;
        _screen.BeginErrorReadLine();
        _display = $":{_screen.StandardOutput.ReadLine()}";
        if (preparation is not null)
        {
            _turn = WaitForWine();
            preparation.Environment["DISPLAY"] = _display;
            preparation.RedirectStandardOutput = true;
            using var prepared = Process.Start(preparation)!;
            prepared.StandardOutput.ReadToEnd();
            prepared.WaitForExit();
        }
        start.RedirectStandardInput = start.RedirectStandardOutput = start.RedirectStandardError = true;
        start.StandardInputEncoding = new UTF8Encoding(encoderShouldEmitUTF8Identifier: false);
        start.Environment["DISPLAY"] = _display;
        start.Environment["LC_ALL"] = "en_US.UTF-8";
        start.Environment["LP_NUM_THREADS"] = "2";
        start.Environment["HEXMARCH_DATA"] = toPath(dataFolder);
        start.Environment["DOTNET_STARTUP_HOOKS"] = toPath(Places.Built("tests/Onlooker", "Hexmarch.Onlooker.dll"));
        _game = Process.Start(start)!;
        _game.OutputDataReceived += (_, line) => Take(line.Data);
        _game.ErrorDataReceived += (_, line) => _errors.Enqueue(line.Data ?? "");
        _game.BeginOutputReadLine();
        _game.BeginErrorReadLine();
    }

    /// <summary>What the program has written to its standard error.</summary>
    public string Errors => string.Join('\n', _errors);

    public List<string> Texts => [.. Look("")["texts"].Select(text => text.Text)];

    /// <summary>Clicks a control, again if need be, until the next one can be pressed.</summary>
    public void Click(string control, string next) => Repeat(() => TryClick(control), next);

    /// <summary>Copies the hand of the guide until this control can be pressed.</summary>
    public void FollowGuide(string next) => Repeat(CopyGuide, next);

    /// <summary>
    /// Sends troops about and upgrades for so long, and on a busy machine until there is something to watch in a replay. Gives the match's
    /// frames that it has seen, with their state.
    /// </summary>
    public List<(int Frame, int Hash)> PlayAtRandom(TimeSpan duration)
    {
        const int TurnsForAnUpgrade = 5,
            FewestFrames = 20;
        var moments = new List<(int Frame, int Hash)>();
        for (var time = Stopwatch.StartNew(); time.Elapsed < duration || moments[^1].Frame < FewestFrames; )
        {
            var seen = Look("HUD_UPGRADE_ALL");
            Make(moments.Count % TurnsForAnUpgrade == 0 ? seen["control"] : seen["march"]);
            var now = Look("");
            moments.Add((now["frame"].Int, now["hash"].Int));
        }
        return moments;
    }

    /// <summary>Holds the window by its title bar and moves it about, until the match has played so many more frames.</summary>
    public void MoveWindow(int frames)
    {
        var before = Look("");
        Send($"mousemove {before["titleBar"][0].Text} mousedown 1");
        while (Look("")["frame"].Int < before["frame"].Int + frames)
            Send("mousemove_relative 2 1");
        Send("mouseup 1");
        Assert.NotEqual(before["titleBar"][0].Text, Look("")["titleBar"][0].Text);
    }

    /// <summary>Keeps a file open until the program ends, as a virus scanner or a backup does for a moment.</summary>
    public void KeepOpen(string path) => Look(_toPath(path));

    /// <summary>Clicks the button that ends the program, and gives its exit code.</summary>
    public int QuitWith(string control)
    {
        var button = Look(control)["control"];
        var time = Stopwatch.StartNew();
        while (!_game.HasExited)
        {
            Assert.True(time.Elapsed < Patience, "the program does not end");
            Make(button);
            _game.WaitForExit(TimeSpan.FromSeconds(5));
        }
        // Until its output has been read.
        _game.WaitForExit();
        return _game.ExitCode;
    }

    public void Dispose()
    {
        _game.Kill();
        _game.WaitForExit();
        _game.Dispose();
        _screen.Kill();
        _screen.Dispose();
        _turn?.Dispose();
    }

    /// <summary>Tests run side by side, and each would end the Windows program of the other.</summary>
    private static FileStream WaitForWine()
    {
        while (true)
        {
            try
            {
                return new($"{WineFolder}.lock", FileMode.Create, FileAccess.Write, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(1000);
            }
        }
    }

    private void TryClick(string control) => Make(Look(control)["control"]);

    /// <summary>A drag that misses pans the map. When that hides its target, the guide offers a button instead of its hand.</summary>
    private void CopyGuide()
    {
        var seen = Look("GUIDE_SHOW_ME");
        Make(seen["control"].Count > 0 ? seen["control"] : seen["gesture"]);
    }

    private void Repeat(Action step, string until)
    {
        var time = Stopwatch.StartNew();
        while (Look(until) is var seen && seen["control"].Count == 0)
        {
            if (time.Elapsed > Patience)
                Fail($"waited in vain for {until}. The screen: {seen}");
            step();
            Thread.Sleep(300);
        }
    }

    /// <summary>Presses at the first point and lets go at the last.</summary>
    private void Make(Json points)
    {
        if (points.Count == 0)
            return;
        var moves = points.Select(point => $"mousemove {point.Text}").ToList();
        Send($"{moves[0]} mousedown 1 {string.Join(' ', moves.Skip(1))} mouseup 1");

        // The game takes one event a frame, and a look takes a frame: do not run ahead of it.
        for (var frame = 0; frame < 6 && !_game.HasExited; frame++)
            TryLook("");
    }

    private void Send(string input)
    {
        using var xdotool = Process.Start(
            new ProcessStartInfo("xdotool", input) { Environment = { ["DISPLAY"] = _display } }
        )!;
        xdotool.WaitForExit();
    }

    private Json Look(string text)
    {
        var answer = TryLook(text);
        if (answer is null)
            Fail(_game.HasExited ? $"the program has ended with {_game.ExitCode}" : "the program does not answer");
        return answer;
    }

    private Json? TryLook(string text)
    {
        try
        {
            _game.StandardInput.WriteLine(text);
        }
        catch (IOException)
        {
            // It has ended.
            return null;
        }
        return _answers.TryTake(out var answer, Patience) ? answer : null;
    }

    private void Take(string? line)
    {
        if (line is null)
            _answers.CompleteAdding();
        else if (line.StartsWith(AnswerMark, StringComparison.Ordinal))
            _answers.Add(Json.Parse(line[AnswerMark.Length..]));
        else
            _output.Enqueue(line);
    }

    [System.Diagnostics.CodeAnalysis.DoesNotReturn]
    private void Fail(string message) =>
        Assert.Fail(
            $"{message}\nIts last words:\n{string.Join('\n', _output.TakeLast(10).Concat(_errors.TakeLast(30)))}"
        );
}
