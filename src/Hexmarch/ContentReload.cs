namespace Hexmarch;

using System.Diagnostics;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.page;

/// <summary>
/// F5, where the game runs from its sources: makes the content anew and opens the scene again with its templates,
/// styles, documents and texts. A battle begins again, the menu comes back on the page that was open.
/// </summary>
public static class ContentReload
{
    public static void Check()
    {
        if (Controls.Pressed(Key.F5) && !History.wait && FindTool() is { } tool)
            Reload(tool);
    }

    /// <summary>The content tool as the build left it; none in a published game.</summary>
    private static string? FindTool() =>
        Machine.Checkout is not { } checkout
            ? null
            : new[] { "Debug", "Release" }
                .Select(build => Path.Combine(checkout, $"tools/Content/bin/{build}/net10.0/Hexmarch.Content.dll"))
                .Where(File.Exists)
                .MaxBy(File.GetLastWriteTimeUtc);

    private static void Reload(string tool)
    {
        if (MakeContent(tool) is { Length: > 0 } errors)
        {
            Report(errors);
            return;
        }
        Resources.ReadTextsAgain(Machine.ContentFolder);
        Localization.Instance.Update();
        try
        {
            Scenes.Read(History.CurrentScene);
        }
        catch (TemplateException error)
        {
            Report(error.Message);
            return;
        }
        var open = (Project.CurrentPage?.rootPage as MainPage)?.Menu.Top?.Flag;
        History.Replace(History.CurrentScene, Json.Object().With(MainPage.OPEN_PARAM, open ?? ""));
    }

    private static void Report(string errors)
    {
        PlatformLog.Info(errors);
        Toast.Error(errors.Split('\n')[0]);
    }

    /// <returns>the errors in the content</returns>
    private static string MakeContent(string tool)
    {
        var start = new ProcessStartInfo(
            "dotnet",
            [tool, Path.Combine(Machine.Checkout!, "content"), Machine.ContentFolder]
        )
        {
            RedirectStandardOutput = true,
        };
        using var process = Process.Start(start)!;
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return process.ExitCode == 0 ? "" : output.Trim();
    }
}
