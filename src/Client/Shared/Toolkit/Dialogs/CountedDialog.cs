namespace project.core.view;

/// <summary>
/// A dialog over a map. While it is in sight it counts as one open dialog, however often it is shown or hidden, and the
/// map gets no input.
/// </summary>
public abstract class CountedDialog : DialogView
{
    private int? _countedSince;

    public override void ShowDialog()
    {
        base.ShowDialog();
        if (IsDisplayed)
            Count();
    }

    public override void Hide()
    {
        ReleaseCount();
        base.Hide();
    }

    /// <summary>Hides the dialog so that the map gets input, and keeps the entered values.</summary>
    public void Pause()
    {
        ReleaseCount();
        IsDisplayed = false;
    }

    public void Resume() => ShowDialog();

    protected void ReleaseCount()
    {
        if (_countedSince == ViewRoot.DialogCountResets)
            ViewRoot.CloseDialog();
        _countedSince = null;
    }

    private void Count()
    {
        if (_countedSince == ViewRoot.DialogCountResets)
            return;
        _countedSince = ViewRoot.DialogCountResets;
        ViewRoot.OpenDialog();
    }
}
