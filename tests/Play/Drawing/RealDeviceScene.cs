namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>Real X events, sent by xdotool much faster than the frames come.</summary>
public sealed class RealDeviceScene : DocumentScene
{
    private const int Height = 600;
    private const string Letters = "abcdefghijklmNOPQRSTUVWXYZ";

    private readonly List<Vector2> _presses = [];
    private readonly List<Vector2> _releases = [];
    private Vector2 _dragged;
    private int _escapes;

    protected override string Page => """<Document><TextField name="field" style="height: 160px" /></Document>""";

    private TextField Field => Root.Find<TextField>("field")!;

    protected override void Frame(float seconds)
    {
        base.Frame(seconds);
        if (Controls.Pressed(MouseButton.Left))
            _presses.Add(Controls.MousePosition);
        if (Controls.Held(MouseButton.Left))
            _dragged += Controls.MouseDelta;
        if (Controls.Released(MouseButton.Left))
            _releases.Add(Controls.MousePosition);
        if (Controls.Pressed(Key.Escape) && Controls.Held(Key.Escape))
            _escapes++;
    }

    [Fact]
    public void NothingIsLostAtTenFramesASecond()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "xdotool needs an X server");
        Open(800, Height);
        var clicks = Enumerable.Range(0, 20).Select(i => new Vector2(30 + 35 * i, 100 + 10 * i)).ToList();
        Vector2 from = new(100, 400);
        Vector2 to = new(500, 300);
        Vector2 field = new(200, Height - 30);

        Play(
            string.Concat(clicks.Select(point => $"{MoveTo(point)} click --delay 0 1 "))
                + $"{MoveTo(from)} mousedown 1 {MoveTo((from + to) / 2)} {MoveTo(to)} mouseup 1 "
                + $"key --delay 0 --window 0 Escape {MoveTo(field)} click --delay 0 1 type --window 0 --delay 1 {Letters}",
            isDone: () => Field.Value.Length >= Letters.Length
        );
        Assert.Equal([.. clicks, from, field], _presses);
        Assert.Equal([.. clicks, to, field], _releases);
        Assert.Equal(to - from, _dragged);
        Assert.Equal(1, _escapes);
        Assert.Equal(Letters, Field.Value);

        // The field has the focus now, so these letters come through the input method.
        Play("key --window 0 ctrl+a type --window 0 --delay 1 ok", isDone: () => Field.Value == "ok");
        Assert.Equal("ok", Field.Value);
    }

    /// <summary>Without an input method, as for a player code.</summary>
    [Fact]
    public void CopyAndPasteFollowTheLettersOfTheLayoutAndTheKeypadWritesDigits()
    {
        const int KeypadSeven = 79;
        Assert.SkipUnless(OperatingSystem.IsLinux(), "xdotool needs an X server");
        Open(800, Height);
        Field.UsesInputMethod = false;
        Field.TakeFocus();
        ChangeLayout("us -variant dvorak");
        try
        {
            Play(
                $"key --window 0 o k Num_Lock {KeypadSeven} ctrl+a ctrl+c Right ctrl+v",
                isDone: () => Field.Value == "ok7ok7"
            );
        }
        finally
        {
            Play("key --window 0 Num_Lock", isDone: () => true);
            ChangeLayout("us");
        }
        Assert.Equal("ok7ok7", Field.Value);
    }

    private static void ChangeLayout(string layout)
    {
        using var change = Process.Start("setxkbmap", layout);
        change.WaitForExit();
    }

    private static new string MoveTo(Vector2 point) => $"mousemove --window %1 {point.X} {Height - 1 - point.Y}";

    private void Play(string script, Func<bool> isDone)
    {
        const int MostFrames = 600;
        var frames = 0;
        var frameRate = Display.FrameRate;
        Display.FrameRate = 10;
        using var xdotool = Process.Start(
            "xdotool",
            $"search --sync --all --onlyvisible --pid {Environment.ProcessId} --name Hexmarch windowfocus --sync {script}"
        );
        GameWindow.Run(Frame, until: () => isDone() || ++frames > MostFrames);
        Display.FrameRate = frameRate;
        if (!xdotool.WaitForExit(TimeSpan.FromSeconds(10)))
            xdotool.Kill();
    }
}
