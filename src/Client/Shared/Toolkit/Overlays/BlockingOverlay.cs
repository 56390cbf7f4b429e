namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>
/// A full-screen layer that takes all pointer input. It counts as one open dialog exactly while it is on screen, so no
/// order of showing, hiding and changing scene can leave a count behind.
/// </summary>
public abstract class BlockingOverlay : Element
{
    /// <summary>The value of <see cref="ViewRoot.DialogCountResets"/> when this overlay was counted.</summary>
    private int? _countedAt;

    protected BlockingOverlay()
    {
        this.CoverParent();
        On<Attached>(_ => TakeCount());
        On<Detached>(_ => ReleaseCount());
    }

    /// <summary>The instance if it is on screen, or else a new one on the active root. Null without a root.</summary>
    protected static T? Ensure<T>(T? instance)
        where T : BlockingOverlay, new()
    {
        if (instance is { Panel: not null })
            return instance;
        instance?.Remove();
        if (DialogView.GetActiveRoot() is not { } root)
            return null;
        var veil = root.Append(new T());
        OverlayManager.Show(veil, OverlayManager.LayerVeil);
        return veil;
    }

    /// <summary>Lets input through from now on, although the overlay is still seen.</summary>
    protected void StopBlocking()
    {
        TakesPointer = false;
        ReleaseCount();
    }

    private void TakeCount()
    {
        if (TakesPointer)
        {
            _countedAt = ViewRoot.DialogCountResets;
            ViewRoot.OpenDialog();
        }
    }

    private void ReleaseCount()
    {
        if (_countedAt == ViewRoot.DialogCountResets)
            ViewRoot.CloseDialog();
        _countedAt = null;
    }
}
