namespace Hexmarch.Tests;

using System.Diagnostics;
using Hexmarch.Engine;

/// <summary>The game on a driver that offers OpenGL 3.3 and nothing beyond it.</summary>
public sealed class StrictDriverTests
{
    /// <summary>Command-line switch of the process that draws: a driver reads its environment when a process begins.</summary>
    public const string Switch = "--strict-driver";

    [Fact]
    public void OpenGl33IsEnough()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "the driver is Mesa's");
        var start = new ProcessStartInfo(Environment.ProcessPath!, Switch)
        {
            RedirectStandardError = true,
            Environment =
            {
                ["force_gl_renderer"] = "GPU",
                ["MESA_GL_VERSION_OVERRIDE"] = "3.3",
                ["MESA_GLSL_VERSION_OVERRIDE"] = "330",
                ["MESA_EXTENSION_OVERRIDE"] = "-GL_ARB_ES2_compatibility",
                // A debug context, whose messages go to the standard error.
                ["MESA_DEBUG"] = "context",
                // The driver looks like a real card's, so nothing mends the fault of its drawing threads.
                ["LP_NUM_THREADS"] = "0",
            },
        };
        using var game = Process.Start(start)!;
        var messages = game.StandardError.ReadToEnd();
        game.WaitForExit();
        Assert.True(game.ExitCode == 0, messages);
        Assert.Contains("OpenGL 3.3", messages);
        Assert.False(messages.Contains("Mesa: "), messages);
    }

    /// <summary>What the process does.</summary>
    public static int Draw()
    {
        using (var game = GameDriver.Start())
            game.Screenshot("strict-driver-title");
        using (var game = MenuSteps.InMenu())
            game.Screenshot("strict-driver-menu");
        using (var game = GameDriver.InBattle("challenge/1"))
            game.Screenshot("strict-driver-battle");
        Console.Error.WriteLine(GameWindow.Driver);
        return 0;
    }
}
