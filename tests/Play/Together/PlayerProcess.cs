namespace Hexmarch.Tests.Online;

using System.Collections.Concurrent;
using System.Reflection;
using Hexmarch.Engine;

/// <summary>The process of a <see cref="RemotePlayer"/>. It reads a login token and then steps, until its input ends.</summary>
public static class PlayerProcess
{
    /// <summary>Tells answers from the game's log.</summary>
    public const string AnswerMark = "answer: ";

    /// <summary>On a loaded machine a toast may have faded before the test asks for it.</summary>
    private static readonly HashSet<string> SeenToasts = [];

    /// <summary>The game has no server, and does not share this machine's network.</summary>
    internal static bool IsLocal { get; private set; }

    /// <summary>What a local player's computer is connected by. Only its first game has it.</summary>
    internal static LossyNetwork? Cable { get; private set; }

    /// <summary>Waits for a toast, unless it has been on the screen since it was last expected.</summary>
    public static void ExpectToast(GameDriver game, string text)
    {
        if (!SeenToasts.Remove(GameDriver.Local(text)))
            game.ExpectToast(text);
    }

    public static int Run(string server, string language) =>
        Play(
            language,
            server,
            game =>
            {
                game.Launch();
                TestServers.LogInBefore(Json.Parse(Console.ReadLine()!));
                game.EnterMenuWithAccount();
            }
        );

    /// <summary>Without a server and an account.</summary>
    internal static int RunLocally(LossyNetwork? cable, string name, string language)
    {
        IsLocal = true;
        Cable = cable;
        return Play(
            language,
            server: "",
            game =>
            {
                game.Launch();
                game.LogInLocally();
                global::Game.Managers.GameSingleManager.single.SaveUserName(name, _ => { });
                game.JumpTo("Main");
            }
        );
    }

    private static int Play(string language, string server, Action<GameDriver> enterMenu)
    {
        // As in a test, a logged error fails the step.
        _ = new TestGuard();
        using (var game = new GameDriver(language, server) { IsRealTime = true })
        {
            enterMenu(game);
            var steps = ReadSteps();
            while (!steps.IsCompleted)
            {
                if (steps.TryTake(out var step))
                    Console.WriteLine(AnswerMark + Perform(game, step));
                game.Frames(1);
                SeenToasts.UnionWith(game.Toasts);
            }
        }
        GameWindow.Close();
        return 0;
    }

    private static BlockingCollection<Json> ReadSteps()
    {
        var steps = new BlockingCollection<Json>();
        var reader = new Thread(() =>
        {
            while (Console.ReadLine() is { } line)
                steps.Add(Json.Parse(line));
            steps.CompleteAdding();
        });
        reader.IsBackground = true;
        reader.Start();
        return steps;
    }

    private static Json Perform(GameDriver game, Json step)
    {
        var method = typeof(PlayerProcess).Module.ResolveMethod(step["method"].Int)!;
        // The compiler makes even a static lambda a method of an empty object.
        var target = method.IsStatic ? null : Activator.CreateInstance(method.DeclaringType!);
        object[] arguments = step["argument"].Exists ? [game, step["argument"].Text] : [game];
        try
        {
            var result = method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);
            Errors.ExpectNone();
            return Json.Object().With("result", result as Json);
        }
        catch (Exception failure)
        {
            return Json.Object().With("failure", failure.ToString());
        }
    }
}
