namespace project.core.view;

using Kiv;

/// <summary>The panel of fixed phrases that players send each other in rooms and battles.</summary>
public sealed class ChatView : CountedDialog
{
    public static readonly IReadOnlyList<string> QuickMessages =
    [
        "CHAT_GG",
        "CHAT_NICE",
        "CHAT_WELL_PLAYED",
        "CHAT_HAHA",
        "CHAT_COME_ON",
        "CHAT_ATTACK",
        "CHAT_DEFEND",
        "CHAT_HELP",
        "CHAT_WAIT",
        "CHAT_THANKS",
        "CHAT_SORRY",
    ];

    private bool _closing;

    public ChatView(Action<string>? onSelect)
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame("CHAT_TITLE");
        frame.Panel.AddClass("chat-dialog-panel");
        frame.OnDismiss(Hide);
        var grid = frame.Body.Append("chat-grid");
        foreach (var key in QuickMessages)
        {
            var item = grid.Append("chat-item");
            item.Append(new GameLabel(key, localize: true), "chat-item-label");
            item.OnClick(SoundType.Click, () => Close(() => onSelect?.Invoke(key)));
        }
    }

    /// <param name="onSelect">gets the key of the chosen phrase, after the panel is gone</param>
    public static void Show(Action<string>? onSelect) => GetActiveRoot()?.Append(new ChatView(onSelect)).ShowDialog();

    public override void Hide() => Close(onClosed: null);

    // The first click decides: a second one during the fade neither sends another phrase nor cancels this one.
    private void Close(Action? onClosed)
    {
        if (_closing)
            return;
        _closing = true;
        ReleaseCount();
        AnimateOut(() =>
        {
            Remove();
            onClosed?.Invoke();
        });
    }
}
