namespace Kiv;

/// <summary>Plays the node's animation forward when its flag comes on, and back when it goes off.</summary>
public class AnimationSwitchHelper : NodeHelper
{
    private bool _isOpen;

    /// <summary>Jumps back to the start instead of playing backward.</summary>
    public bool restore;

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value)
    {
        if (_isOpen == value)
            return;
        _isOpen = value;
        if (value)
            Show();
        else
            Hide();
    }

    public void Show() => OwnAnimation?.Play();

    public void Hide()
    {
        if (restore)
            OwnAnimation?.Restore();
        else
            OwnAnimation?.Backward();
    }
}
