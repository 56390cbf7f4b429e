namespace project.game.view;

using System.Text.RegularExpressions;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>The log on screen, for testers. Debug logging is on while it is open.</summary>
public sealed partial class LogView : Element
{
    private const int MaxLogCount = 500;

    private static readonly ElementSlot<LogView> _instance = new();

    private readonly bool _wasDebug = LogTools.debug;
    private readonly ScrollView _scrollView;

    /// <summary>Lines come from any thread and are shown with the next frame.</summary>
    private readonly Queue<(Severity Level, string Text)> _arrived = new();

    private LogView()
    {
        AddClass("log-view");
        var header = this.Append("log-view-header");
        header.Append(new Label("Log"), "log-view-title");
        _scrollView = this.Append(new ScrollView(), "log-view-scroll");
        header.Append(new Button("Clear", _scrollView.Clear), "log-view-btn");
        header.Append(new Button("X", Hide), "log-view-btn log-view-close");
        Every(ViewTools.TickInterval, ShowArrived);
        _scrollView.Content.On<GeometryChanged>(_ => _scrollView.Offset = new(0, _scrollView.Content.Height));
    }

    public static void Toggle()
    {
        if (_instance.Value?.Panel is null)
            Show();
        else
            Hide();
    }

    public static void Show()
    {
        if (_instance.Value?.Panel is not null || DialogView.GetActiveRoot() is not { } root)
            return;
        // A view that was destroyed with its scene is still subscribed to the log.
        Hide();
        _instance.Value = root.Append(new LogView());
        PlatformLog.Sink += _instance.Value.OnLogMessage;
        LogTools.debug = true;
    }

    public static void Hide()
    {
        if (_instance.Value is not { } view)
            return;
        _instance.Value = null;
        PlatformLog.Sink = (PlatformLog.Sink - view.OnLogMessage)!;
        LogTools.debug = view._wasDebug;
        view.Remove();
    }

    public static string StripRichText(string text) => Tag().Replace(text, "");

    private void OnLogMessage(Severity level, string text)
    {
        lock (_arrived)
        {
            _arrived.Enqueue((level, text));
            if (_arrived.Count > MaxLogCount)
                _arrived.Dequeue();
        }
    }

    private void ShowArrived()
    {
        (Severity Level, string Text)[] messages;
        lock (_arrived)
        {
            messages = [.. _arrived];
            _arrived.Clear();
        }
        foreach (var message in messages)
        {
            if (_scrollView.Children.Count >= MaxLogCount)
                _scrollView.Children[0].Remove();
            var line = _scrollView.Append(new Label(StripRichText(message.Text)) { IsRich = false }, "log-view-item");
            line.SetClass("log-view-item--warn", message.Level == Severity.Warning);
            line.SetClass("log-view-item--error", message.Level == Severity.Error);
        }
    }

    [GeneratedRegex("<[^>]+>")]
    private static partial Regex Tag();
}
