namespace Game.Elements;

using Game.Scripts.Overlay;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// An element of a match. Late in every frame it works out from the camera's area, the local side's vision and the display
/// level whether it and its plate are shown, and acts on changes only.
/// </summary>
public class CoreElement : BaseElement
{
    private const int NoLevel = -1;

    /// <summary>The farthest display level at which the plate stays open, unless the element has a rule of its own.</summary>
    public int panelShowLevel;

    /// <summary>The plate, once it has been opened. The element keeps it, also in the pool.</summary>
    protected OverlayItem? OverlayItem;

    private bool _inArea,
        _inView;
    private bool? _visible,
        _panelVisible;
    private int _level = NoLevel;

    public void SetView(bool seen) => _inView = seen;

    public bool IsView() => _inView;

    /// <summary>The fog does not hide it.</summary>
    public bool IsInSight => Global.ViewShow || _inView;

    public bool IsArea() => _inArea;

    public bool IsVisible() => _visible == true;

    public bool IsPanelVisible() => _panelVisible == true;

    public override void OnInit()
    {
        _visible = _panelVisible = null;
        _inView = false;
    }

    public void Refresh()
    {
        _inArea = SystemInput.CheckInArea(SceneObject.Position);
        var level = SystemInput.level;
        var visible = GetVisible(IsInSight, _inArea, level);
        SetVisible(visible);
        SetPanelVisible(GetPanelVisible(visible, IsInSight, _inArea, level));
        if (!visible || level == _level)
            return;
        _level = level;
        SetLevel(level);
    }

    /// <param name="level">0 is the near view, 1 and 2 are the table view</param>
    public virtual void SetLevel(int level) { }

    public virtual bool GetVisible(bool view, bool area, int level) => view && area;

    public virtual bool GetPanelVisible(bool visible, bool view, bool area, int level) =>
        visible && panelShowLevel >= level;

    public virtual void ShowPanel() { }

    public virtual void HidePanel() => OverlayService.single.CloseOverlayItem(OverlayItem);

    public virtual void OnUpdate() { }

    protected override void OnRecovery()
    {
        Hide();
        SetPanelVisible(false);
    }

    protected override void EachLateFrame()
    {
        if (!exist)
            return;
        Refresh();
        OnUpdate();
    }

    /// <summary>Opens the plate of this template, in place of another kind that a pooled element may bring along.</summary>
    protected T? OpenPanel<T>(string type)
        where T : OverlayItem
    {
        if (OverlayItem is not null && OverlayItem.key != type)
        {
            ObjectService.single.DestroyObj(OverlayItem.SceneObject);
            OverlayItem = null;
        }
        OverlayService.single.OpenOverlayItem(type, ref OverlayItem, this);
        OverlayItem?.key = type;
        return OverlayItem as T;
    }

    /// <summary>Lets a change of troops float up from the plate. The table view stays calm.</summary>
    protected void ShowChange(Change change)
    {
        if (Global.MapShow || change.value == 0 || change.specialList is not [var special, ..])
            return;
        var type = OVERLAY_TEXT_TYPE.Convert(special);
        if (type.Length == 0)
            return;
        var amount = Math.Abs(change.value) * (change.type == ChangeType.AddHealth ? 1 : -1);
        if (OverlayItem?.list is [.., AnimText last] && last.type == type && last.TryAdd(amount))
            return;
        OverlayService.single.ApplyOverlayText(type, OverlayItem, text => text.Play(AnimText.Signed(amount)));
    }

    protected void SetPanelVisible(bool visible)
    {
        if (visible == _panelVisible)
            return;
        _panelVisible = visible;
        if (!visible)
        {
            HidePanel();
            return;
        }
        _level = NoLevel;
        ShowPanel();
    }

    private void SetVisible(bool visible)
    {
        if (visible == _visible)
            return;
        _visible = visible;
        _level = NoLevel;
        if (visible)
            Show();
        else
            Hide();
        Log(visible ? "Show" : "Hide");
    }
}
