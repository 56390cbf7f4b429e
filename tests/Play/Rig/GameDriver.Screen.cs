namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

// Reading the screen. A "text" is a key of content/texts or a ready text, so one test serves both languages.
public sealed partial class GameDriver
{
    private const float WheelNotches = 2;

    /// <summary>The names of the languages stand in their own script on every screen.</summary>
    private readonly List<string> _allowedFaults = [$"\"{Chinese}\""];

    /// <summary>Everything that is on the screen now, in canvases and documents, also behind a dialog.</summary>
    public List<string> Texts => [.. new ScreenContent().Texts];

    public List<string> Toasts =>
        [
            .. Scenes
                .FindAll<PanelSettings>()
                .SelectMany(settings => settings.Panel.Root.FindAll<Toast>())
                .Select(toast => toast.Find<Label>()!.Text),
        ];

    /// <summary>The text of a key in the present language, with these values in its placeholders.</summary>
    public static string Local(string text, params object[] values) =>
        values.Length == 0 ? NodeTexts.Local(text) : string.Format(NodeTexts.Local(text), values);

    public bool Shows(string text) => Texts.Contains(Local(text));

    /// <summary>Waits until the text is on the screen.</summary>
    public void Expect(string text) => RunUntil(() => Shows(text), $"\"{Local(text)}\"");

    /// <summary>Waits until some text on the screen holds this one.</summary>
    public void ExpectPart(string text) =>
        RunUntil(() => Texts.Exists(shown => shown.Contains(Local(text))), $"\"…{Local(text)}…\"");

    public void ExpectGone(string text) => RunUntil(() => !Shows(text), $"the end of \"{Local(text)}\"");

    public void ExpectToast(string text) =>
        RunUntil(() => Toasts.Contains(Local(text)), $"the toast \"{Local(text)}\"");

    /// <summary>
    /// Waits for the topmost thing that says this, has it as its tooltip or is named so, and that a press would reach. It
    /// turns the wheel when the thing is further down a list.
    /// </summary>
    /// <param name="index">Which of several, from the first one painted; the default is the last.</param>
    public ScreenItem Find(string text, Index? index = null)
    {
        // What the test has just changed is bound in the next frame.
        Frames(1);
        ScreenItem? found = null;
        RunUntil(
            () => (found = Reachable(text, index ?? ^1)) is not null,
            $"\"{Local(text)}\" within reach of the pointer"
        );
        return found!;
    }

    /// <summary>Clicks what says this, unless the match ends before the pointer can reach it.</summary>
    public void ClickUnlessOver(string text)
    {
        ScreenItem? found = null;
        RunUntil(
            () => HasResult || (found = Reachable(text, ^1)) is not null,
            $"\"{Local(text)}\" within reach of the pointer"
        );
        if (found is not null)
            Click(MiddleOf(found));
    }

    /// <summary>The pixel from the bottom left in the middle of what <see cref="Find"/> gives.</summary>
    public Vector2 PlaceOf(string text, Index? index = null) => MiddleOf(Find(text, index));

    /// <summary>Faults of the layout check with this text in them are meant: a running text, a player's Chinese name.</summary>
    public void AllowLayoutFault(string fragment) => _allowedFaults.Add(fragment);

    /// <summary>Draws a frame, keeps it as out/play/NAME-en.png or NAME-zh.png, and fails on faults of its layout.</summary>
    public Seen Screenshot(string name, bool fine = false)
    {
        // A dialog may have come up just now, and slide in.
        if (IsRealTime)
            Settle();
        var file = $"{name}-{Localization.Instance.GetLanguageAbbreviation()}";
        return Screenshots.Take(file, Stage.Step, fine, _allowedFaults);
    }

    /// <summary>As when the player pulls the window's corner.</summary>
    public void Resize(int width, int height)
    {
        GameWindow.Resize(width, height);
        Frames(3);
    }

    private static Vector2 MiddleOf(ScreenItem item) => ScreenContent.Middle(item.Seen(item.Bounds));

    private static ScreenItem? Reachable(string text, Index index)
    {
        var screen = new ScreenContent();
        var local = Local(text);
        var candidates = screen.Items.FindAll(item => item.Text == local || item.Tip == local);
        if (candidates.Count == 0)
            candidates = screen.Items.FindAll(item => item.Name == text);

        var inReach = candidates.FindAll(item => IsInSight(item) && TakesPress(screen, item));
        if (inReach.ElementAtOrDefault(index) is { } found)
            return found;
        if (candidates.FindLast(item => !IsInSight(item)) is { } hidden)
            ScrollTowards(screen, hidden);
        return null;
    }

    private static bool IsInSight(ScreenItem item) =>
        item.Seen(item.Bounds).Contains(item.Bounds.MidX, item.Bounds.MidY);

    /// <summary>No mask, cover or other control lies over it.</summary>
    private static bool TakesPress(ScreenContent screen, ScreenItem item)
    {
        if (screen.Pick(MiddleOf(item)) is not { } pressed)
            return true;
        var control = item.SelfAndAncestors.FirstOrDefault(above => above.IsControl, item);
        return item.SelfAndAncestors.Contains(pressed) || pressed.SelfAndAncestors.Contains(control);
    }

    private static void ScrollTowards(ScreenContent screen, ScreenItem item)
    {
        var list = item.SelfAndAncestors.FirstOrDefault(above =>
            above.Clips && (above.Scrolls.Down || above.Scrolls.Across)
        );
        if (list is null || !TakesPress(screen, list))
            return;
        var isAhead = list.Scrolls.Down ? item.Bounds.MidY > list.Bounds.MidY : item.Bounds.MidX > list.Bounds.MidX;
        InputState.Move(MiddleOf(list));
        InputState.Scroll(isAhead ? -WheelNotches : WheelNotches);
        Stage.IsSeen = false;
        for (var frame = 0; frame < 20; frame++)
            Stage.Step(FrameTime);
    }
}
