/*
 * Keeps a title, the typed text and one pending callback for a text prompt. Show stores the
 * callback, fills the view model and opens; every change of the field then passes through
 * SetInput, which keeps the text and the confirm button in step. Hide drops the callback, so
 * closing without confirming reports nothing.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;

public sealed class InputDialogVM(Action onClose, Action onConfirm) : DialogVM(onClose, onConfirm)
{
    public Observable<string> Title { get; } = new("");
    public Observable<string> InputValue { get; } = new("");
}

/// <summary>Asks for one line of text. Blank input cannot be confirmed.</summary>
public sealed class InputDialog : DialogView
{
    public const string TemplateName = "InputDialog";

    private readonly InputDialogVM _vm;
    private readonly TextField _inputField;
    private Action<string>? _onConfirm;

    public InputDialog()
    {
        _vm = new InputDialogVM(Hide, OnConfirm);
        LoadTemplate(TemplateName, _vm);
        _inputField = Part<TextField>("input-field");
        _inputField.On<Changed<string>>(change => SetInput(change.Value));
    }

    /// <param name="title">shown as it is</param>
    /// <param name="onConfirm">gets the text without the spaces around it</param>
    public void Show(string title, string? initialValue, Action<string>? onConfirm)
    {
        _onConfirm = onConfirm;
        _vm.Title.Value = title;
        SetInput(initialValue ?? "");
        ShowDialog();
        FocusSoon(_inputField);
    }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    private void SetInput(string text)
    {
        _vm.InputValue.Value = text;
        _vm.SetConfirmEnabled(!string.IsNullOrWhiteSpace(text));
    }

    private void OnConfirm()
    {
        // Hide clears _onConfirm, so it is copied first. The callback runs after the closing and
        // can therefore open this same dialog again.
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(_vm.InputValue.Value.Trim());
    }
}
