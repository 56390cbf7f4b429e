namespace project.game.view;

using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>A small dialog that belongs to a page: it lies on that page, and leaves the tree when it closes.</summary>
public sealed class PageDialog : DialogView
{
    private readonly DialogFrame _frame;
    private bool _isClosing;

    /// <param name="title">a ready text, or the key of one</param>
    public PageDialog(Element page, string title, string bodyClass)
    {
        AddClass("dialog-overlay");
        _frame = BuildFrame(title);
        _frame.OnDismiss(Hide);
        _frame.Body.AddClass(bodyClass);
        page.Add(this);
        IsDisplayed = true;
        AnimateIn();
    }

    public Element Body => _frame.Body;

    /// <summary>A text with a button that closes it.</summary>
    public static PageDialog Describe(Element page, string title, string description)
    {
        var dialog = new PageDialog(page, title, "map-desc-body");
        dialog.Body.Append(new GameLabel(description), "map-desc-text");
        dialog.AddAction("BTN_CONFIRM", then: null).AnswersEnter = true;
        return dialog;
    }

    public ActionButton AddAction(string key, Action? then) => AddAction(key, "btn-confirm", then);

    /// <summary>A way that fewer players look for.</summary>
    public ActionButton AddSideAction(string key, Action? then) => AddAction(key, "btn-cancel", then);

    /// <summary>A second click during the fade does nothing.</summary>
    public void CloseAnd(Action? then)
    {
        if (_isClosing)
            return;
        Hide();
        then?.Invoke();
    }

    public override void Hide()
    {
        _isClosing = true;
        AnimateOut(Remove);
    }

    private ActionButton AddAction(string key, string look, Action? then) =>
        _frame.AddAction(key, look, () => CloseAnd(then));
}
