namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>What the template of a dialog binds its close, cancel and confirm buttons to.</summary>
public class DialogVM
{
    private bool _confirmEnabled = true;

    public DialogVM(Action onClose, Action onConfirm)
    {
        CloseCommand = new Command(onClose);
        ConfirmCommand = new Command(onConfirm, () => _confirmEnabled);
    }

    public Command CloseCommand { get; }
    public Command ConfirmCommand { get; }

    public void SetConfirmEnabled(bool enabled)
    {
        _confirmEnabled = enabled;
        ConfirmCommand.RaiseCanExecuteChanged();
    }
}
