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

    public void Show()
    {
        if (SceneObject.Get<AnimationManagerHelper>() is { } group)
            group.Play();
        else
            SceneObject.Get<AnimationHelper>()?.Forward();
    }

    public void Hide()
    {
        if (SceneObject.Get<AnimationManagerHelper>() is { } group)
        {
            if (restore)
                group.Restore();
            else
                group.Backward();
        }
        else if (restore)
        {
            SceneObject.Get<AnimationHelper>()?.Restore();
        }
        else
        {
            SceneObject.Get<AnimationHelper>()?.Backward();
        }
    }
}
