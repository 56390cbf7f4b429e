namespace Hexmarch.Tests.Online;

using System.Collections.Concurrent;
using System.Diagnostics;
using Hexmarch.Servers;

/// <summary>
/// A player with a game process and a line of their own. The game runs in real time, also between the steps that the
/// test gives it. A step is a static lambda: both processes are this program, so only its identity has to travel.
/// </summary>
public sealed class RemotePlayer : IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(8);

    private readonly Process _process;
    private readonly Line? _line;
    private readonly BlockingCollection<Json> _answers = [];
    private readonly ConcurrentQueue<string> _log = [];

    /// <summary>Starts the game on a device that knows the player's account. The first step finds it in the menu.</summary>
    public RemotePlayer(TestServers servers, string name, string language)
    {
        Name = name;
        _line = new(new Uri($"http://{servers.Address}").Port);
        var account = servers.Server.Accounts.SignInGuest($"device of {name}");
        servers.Server.Accounts.SetPreference(account, "nickName", name);
        var token = servers.Server.Tokens.Issue(TokenKind.Login, account.Id);
        _process = Start(Environment.ProcessPath!, "--player", $"127.0.0.1:{_line.Port}", language);
        _process.StandardInput.WriteLine(token);
    }

    /// <summary>Starts the game on a device that has no server, only the local network.</summary>
    /// <param name="cables">what connects the devices</param>
    public RemotePlayer(DataFolder cables, int device, string name, string language)
    {
        Name = name;
        _process = Start(
            "unshare",
            [
                .. LossyNetwork.OwnNamespace,
                Environment.ProcessPath!,
                "--local-player",
                cables.Path,
                $"{device}",
                name,
                language,
            ]
        );
    }

    public string Name { get; }

    /// <summary>Everything between this game and the servers goes through it.</summary>
    public Line Line => _line ?? throw new InvalidOperationException("this player has no server");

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
    }

    private Process Start(string program, params string[] arguments)
    {
        var process = Process.Start(
            new ProcessStartInfo(program, arguments)
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            }
        )!;
        process.OutputDataReceived += (_, line) => Take(line.Data);
        process.ErrorDataReceived += (_, line) => _log.Enqueue(line.Data ?? "");
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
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

    private void Take(string? line)
    {
        if (line is null)
            _answers.CompleteAdding();
        else if (line.StartsWith(PlayerProcess.AnswerMark, StringComparison.Ordinal))
            _answers.Add(Json.Parse(line[PlayerProcess.AnswerMark.Length..]));
        else
            _log.Enqueue(line);
    }
}
