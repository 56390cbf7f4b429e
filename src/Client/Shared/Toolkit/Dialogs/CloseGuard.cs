namespace project.game.page;

using Hexmarch.Engine;
using project.core.view;

/// <summary>Asks before unsaved work or a battle is lost: while it lives also when the window is closed.</summary>
public sealed class CloseGuard : IDisposable
{
    private readonly Func<bool> _hasUnsavedWork;
    private readonly Action? _save;
    private bool _isAsking;

    /// <param name="save">is offered as a way out; without it work can only be given up</param>
    public CloseGuard(Func<bool> hasUnsavedWork, Action? save = null)
    {
        _hasUnsavedWork = hasUnsavedWork;
        _save = save;
        App.MayClose = MayClose;
    }

    /// <summary>The question when the window is closed.</summary>
    public string Title { get; init; } = "退出编辑标题";

    /// <summary>What is lost.</summary>
    public string Warning { get; set; } = "退出编辑描述";

    /// <summary>Runs before the player is asked.</summary>
    public Action? BeforeAsking { get; init; }

    public void Dispose() => App.MayClose -= MayClose;

    /// <summary>Goes on unless the player stays, or the work could not be saved.</summary>
    public void Ask(string titleKey, Action then)
    {
        if (_save is null || !_hasUnsavedWork())
        {
            ConfirmDialog.AskIf(_hasUnsavedWork(), titleKey, Warning, then);
            return;
        }
        ConfirmDialog.Choose(
            titleKey,
            "EDITOR_LEAVE_UNSAVED",
            "EDITOR_DISCARD",
            "EDITOR_SAVE",
            saves =>
            {
                if (saves)
                    _save();
                if (!saves || !_hasUnsavedWork())
                    then();
            }
        );
    }

    /// <summary>Closing the window again while the question stands is a yes, so the program can always be ended.</summary>
    private bool MayClose()
    {
        if (!_hasUnsavedWork() || (_isAsking && ConfirmDialog.IsShowing))
            return true;
        _isAsking = true;
        BeforeAsking?.Invoke();
        Ask(Title, () => App.Quit());
        return false;
    }
}
