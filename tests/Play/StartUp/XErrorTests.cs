namespace Hexmarch.Tests;

using System.Runtime.InteropServices;
using static GameDriver;

/// <summary>Other programs share the screen with the game, and may close at any time.</summary>
public sealed partial class XErrorTests
{
    [Fact]
    public void AnAnswerToAWindowThatHasClosedDoesNotEndTheGame()
    {
        const nint NoWindow = 1;
        using var game = Start();
        var display = XOpenDisplay(0);
        XMapWindow(display, NoWindow);
        XSync(display, discard: 0);
        XCloseDisplay(display);
        game.Run(0.1f);
    }

    [LibraryImport("libX11.so.6")]
    private static partial nint XOpenDisplay(nint name);

    [LibraryImport("libX11.so.6")]
    private static partial int XMapWindow(nint display, nint window);

    [LibraryImport("libX11.so.6")]
    private static partial int XSync(nint display, int discard);

    [LibraryImport("libX11.so.6")]
    private static partial int XCloseDisplay(nint display);
}
