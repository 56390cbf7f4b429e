namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// The one question box of the menus. Titles and texts are keys. A second call replaces an open question, whose
/// callback is then never called. Callbacks run after the dialog is gone, so they may open the next one.
/// </summary>
public sealed class ConfirmDialog : DialogView
{
    private static readonly ElementSlot<ConfirmDialog> _instance = new();

    private readonly DialogFrame _frame;
    private readonly GameLabel _descLabel;
    private readonly ActionButton _cancelBtn;
    private readonly ActionButton _confirmBtn;
    private Action<bool>? _callback;
    private Mode _mode;

    public ConfirmDialog()
    {
        AddClass("dialog-overlay");
        _frame = BuildFrame();
        _frame.Panel.AddClass("confirm-dialog-panel");
        _frame.OnDismiss(Dismiss);
        _descLabel = _frame.Body.Append(new GameLabel(), "confirm-desc");
        // A question may name a player, so inline tags are shown as plain text.
        _descLabel.Inner.IsRich = false;
        _cancelBtn = _frame.AddAction("BTN_CANCEL", "btn-cancel", () => Finish(confirmed: false));
        _confirmBtn = _frame.AddAction("BTN_CONFIRM", "btn-confirm", () => Finish(confirmed: true));
    }

    private enum Mode
    {
        Question,
        Choice,
        Alert,
        Forced,
    }

    public static bool IsShowing => _instance.Value is { Panel: not null };

    /// <summary>Whether this question or notice is the one that is open.</summary>
    public static bool Shows(string titleKey) => IsShowing && _instance.Value!._frame.Title.locKey == titleKey;

    /// <summary>Asks a question. Cancel, the close button and the mask answer false.</summary>
    public static void Show(string titleKey, string descKey, Action<bool>? callback) =>
        ShowInternal(titleKey, descKey, Mode.Question, callback);

    /// <summary>Asks a question, and acts only on yes.</summary>
    public static void Ask(string titleKey, string descKey, Action onYes) =>
        ShowInternal(titleKey, descKey, Mode.Question, OnlyIfConfirmed(onYes));

    /// <summary>Asks only where there is something to lose, and otherwise acts at once.</summary>
    public static void AskIf(bool losesSomething, string titleKey, string descKey, Action onYes)
    {
        if (losesSomething)
            Ask(titleKey, descKey, onYes);
        else
            onYes();
    }

    /// <summary>Offers two ways to go on. The close button and the mask take neither, and give no answer.</summary>
    public static void Choose(string titleKey, string descKey, string noKey, string yesKey, Action<bool> callback)
    {
        ShowInternal(titleKey, descKey, Mode.Choice, callback);
        if (_instance.Value is { _mode: Mode.Choice })
            _instance.Value.NameButtons(noKey, yesKey);
    }

    /// <summary>A notice with one button.</summary>
    public static void Alert(string titleKey, string descKey, Action? onConfirm = null) =>
        ShowInternal(titleKey, descKey, Mode.Alert, OnlyIfConfirmed(onConfirm));

    /// <summary>
    /// A notice that stays, also after its button was pressed. Questions and alerts do not replace it.
    /// </summary>
    public static void Force(string titleKey, string descKey, Action? onConfirm = null) =>
        ShowInternal(titleKey, descKey, Mode.Forced, OnlyIfConfirmed(onConfirm));

    /// <summary>What was asked no longer matters. Notices stay.</summary>
    public static void Withdraw()
    {
        if (_instance.Value is { _mode: Mode.Question or Mode.Choice })
            Hide();
    }

    /// <summary>Removes the dialog at once, without an answer.</summary>
    public static new void Hide()
    {
        _instance.Value?.Remove();
        _instance.Value = null;
    }

    private static void ShowInternal(string titleKey, string descKey, Mode mode, Action<bool>? callback)
    {
        if (GetActiveRoot() is not { } root)
            return;
        if (_instance.Value is { Panel: null })
            Hide();
        if (_instance.Value is { _mode: Mode.Forced } && mode != Mode.Forced)
            return;
        // The buttons of an open question change under the pointer.
        if (_instance.Value is not null)
            Overlays.Surprise();
        _instance.Value ??= root.Append(new ConfirmDialog());
        _instance.Value.Open(titleKey, descKey, mode, callback);
    }

    private void Open(string titleKey, string descKey, Mode mode, Action<bool>? callback)
    {
        _callback = callback;
        _mode = mode;
        _frame.Title.locKey = titleKey;
        _descLabel.locKey = descKey;
        NameButtons("BTN_CANCEL", "BTN_CONFIRM");
        _cancelBtn.IsDisplayed = mode is not (Mode.Alert or Mode.Forced);
        _confirmBtn.AnswersEnter = mode is not (Mode.Question or Mode.Choice);
        _frame.CloseButton.IsDisplayed = mode != Mode.Forced;
        ShowDialog();
    }

    private void NameButtons(string noKey, string yesKey)
    {
        _cancelBtn.Caption.locKey = noKey;
        _confirmBtn.Caption.locKey = yesKey;
    }

    private void Dismiss()
    {
        if (_mode == Mode.Choice)
            Hide();
        else
            Finish(confirmed: false);
    }

    private void Finish(bool confirmed)
    {
        if (_mode != Mode.Forced)
            Hide();
        _callback?.Invoke(confirmed);
    }

    private static Action<bool> OnlyIfConfirmed(Action? action) =>
        confirmed =>
        {
            if (confirmed)
                action?.Invoke();
        };
}
