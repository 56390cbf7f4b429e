namespace project.game.page;

using Hexmarch.Engine;
using project.core.view;

/// <summary>While it lives, closing the window asks first when that would lose work.</summary>
public sealed class CloseGuard : IDisposable
{
    private readonly Func<bool> _hasUnsavedWork;
    private bool _isAsking;

    public CloseGuard(Func<bool> hasUnsavedWork)
    {
        _hasUnsavedWork = hasUnsavedWork;
        App.MayClose = MayClose;
    }

    public void Dispose() => App.MayClose -= MayClose;

    /// <summary>Closing the window again while the question stands is a yes, so the program can always be ended.</summary>
    private bool MayClose()
    {
        if (!_hasUnsavedWork() || _isAsking)
            return true;
        _isAsking = true;
        ConfirmDialog.Show(
            "退出编辑标题",
            "退出编辑描述",
            isConfirmed =>
            {
                _isAsking = false;
                if (isConfirmed)
                    App.Quit();
            }
        );
        return false;
    }
}
