namespace Hexmarch.Tests.Online;

using System.Collections.Concurrent;
using System.Diagnostics;

/// <summary>
/// A player with a game process and a line of their own. The game runs in real time, also between the steps that the
/// test gives it. A step is a static lambda: both processes are this program, so only its identity has to travel.
/// </summary>
public sealed class RemotePlayer : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(8);

    private readonly Line? _line;

    /// <summary>How the game is started, and the data folder and the login that it gets.</summary>
    private readonly string[] _command;
    private readonly string? _folder,
        _login;
    private readonly ConcurrentQueue<string> _log = [];
    private BlockingCollection<Json> _answers = [];
    private Process _process;

    /// <summary>Starts the game on a device that knows the player's account. The first step finds it in the menu.</summary>
    public RemotePlayer(TestServers servers, string name, string language)
    {
        Name = name;
        _line = new(new Uri($"http://{servers.Address}").Port);
        var account = servers.Server.Accounts.SignInGuest($"device of {name}");
        servers.Server.Accounts.SetPreference(account, "nickName", name);
        _login = servers.LoginOf(account).ToString();
        _folder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        _command = [Environment.ProcessPath!, "--player", $"127.0.0.1:{_line.Port}", language];
        _process = Start();
    }

    /// <summary>Starts the game on a device that has no server, only the local network.</summary>
    /// <param name="cables">what connects the devices</param>
    public RemotePlayer(DataFolder cables, int device, string name, string language)
    {
        Name = name;
        _folder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        _command =
        [
            "unshare",
            .. LossyNetwork.OwnNamespace,
            Environment.ProcessPath!,
            "--local-player",
            cables.Path,
            $"{device}",
            name,
            language,
        ];
        _process = Start();
    }

    /// <summary>Starts a second game on the computer of a player without a server.</summary>
    public RemotePlayer(RemotePlayer neighbour, string name, string language)
    {
        Name = name;
        _folder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        _command =
        [
            "nsenter",
            "--user",
            "--net",
            "--preserve-credentials",
            $"--target={neighbour._process.Id}",
            Environment.ProcessPath!,
            "--local-player",
            name,
            language,
        ];
        _process = Start();
    }

    public string Name { get; }

    /// <summary>Everything between this game and the servers goes through it.</summary>
    public Line Line => _line ?? throw new InvalidOperationException("this player has no server");

    /// <summary>The game ends at once, as by a crash, and is started again on the same device.</summary>
    public void CrashAndRestart()
    {
        Kill();
        _process.Dispose();
        _process = Start();
    }

    /// <summary>The game ends at once, as by a crash.</summary>
    public void Kill()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    /// <summary>The player's computer sleeps.</summary>
    public void Sleep(TimeSpan time)
    {
        Signal("STOP");
        Thread.Sleep(time);
        Signal("CONT");

        void Signal(string name)
        {
            using var kill = Process.Start("kill", [$"-{name}", $"{_process.Id}"]);
            kill.WaitForExit();
        }
    }

    public void Do(Action<GameDriver> step) => Run(step, null);

    public void Do(Action<GameDriver, string> step, string argument) => Run(step, argument);

    public Json Ask(Func<GameDriver, Json> question) => Run(question, null);

    public void Click(params string[] texts)
    {
        foreach (var text in texts)
            Do(static (game, text) => game.Click(text), text);
    }

    public void Expect(string text) => Do(static (game, text) => game.Expect(text), text);

    public void ExpectGone(string text) => Do(static (game, text) => game.ExpectGone(text), text);

    public void ExpectToast(string text) => Do(static (game, text) => PlayerProcess.ExpectToast(game, text), text);

    public void Type(string text) => Do(static (game, text) => game.Type(text), text);

    public void Screenshot(string name) =>
        Do(
            static (game, name) =>
            {
                game.MoveTo(new(2, 2));
                game.Run(1);
                // The window cuts off an older notice that glides away above a newer one.
                game.RunUntil(() => game.Toasts.Count <= 1, "a single notice", seconds: 10);
                game.Screenshot($"online-{name}", fine: true);
            },
            name
        );

    public void Dispose()
    {
        _process.StandardInput.Close();
        if (!_process.WaitForExit(TimeSpan.FromSeconds(20)))
            _process.Kill();
        _process.Dispose();
        _line?.Dispose();
        if (Directory.Exists(_folder))
            Directory.Delete(_folder, recursive: true);
    }

    private Process Start()
    {
        var start = new ProcessStartInfo(_command[0], _command[1..])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        if (_folder is not null)
            start.Environment[DataFolder.Variable] = _folder;
        var answers = _answers = [];
        var process = Process.Start(start)!;
        process.OutputDataReceived += (_, line) => Take(line.Data, answers);
        process.ErrorDataReceived += (_, line) => _log.Enqueue(line.Data ?? "");
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
        if (_login is not null)
            process.StandardInput.WriteLine(_login);
        return process;
    }

    private Json Run(Delegate step, string? argument)
    {
        _process.StandardInput.WriteLine(
            Json.Object().With("method", step.Method.MetadataToken).With("argument", argument)
        );
        var hasAnswered = _answers.TryTake(out var answer, Patience);
        if (!hasAnswered || answer!["failure"].Exists)
        {
            var failure = answer?["failure"].Text ?? "the game does not answer";
            Assert.Fail($"{Name}: {failure}\nThe end of the log:\n{string.Join('\n', _log.TakeLast(30))}");
        }
        return answer["result"];
    }

    private void Take(string? line, BlockingCollection<Json> answers)
    {
        if (line is null)
            answers.CompleteAdding();
        else if (line.StartsWith(PlayerProcess.AnswerMark, StringComparison.Ordinal))
            answers.Add(Json.Parse(line[PlayerProcess.AnswerMark.Length..]));
        else
            _log.Enqueue(line);
    }
}
