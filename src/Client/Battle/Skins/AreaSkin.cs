namespace Kiv;

using Hexmarch.Engine;

/// <summary>The looks of an area: it opens and closes, and its effects run while it is shown.</summary>
public class AreaSkin : SkinBase
{
    /// <summary>Has the animations "Open" and "Close".</summary>
    public AnimationManagerHelper? anim;
    public List<DefaultEffect> effects = [];

    private bool? _open;

    public bool open => _open == true;

    public override void Show()
    {
        if (SceneObject.Active)
            return;
        base.Show();
        effects.ForEach(effect => effect.Show());
    }

    public override void Hide()
    {
        effects.ForEach(effect => effect.Hide());
        base.Hide();
    }

    public void Open() => SetOpen(true);

    public void Close() => SetOpen(false);

    public void FullShow()
    {
        Show();
        Open();
    }

    public void SimpleShow()
    {
        Close();
        Hide();
    }

    private void SetOpen(bool isOpen)
    {
        if (_open == isOpen)
            return;
        _open = isOpen;
        anim?.Stop(isOpen ? "Close" : "Open");
        anim?.Play(isOpen ? "Open" : "Close");
    }
}
