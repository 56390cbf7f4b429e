namespace Kiv;

using Hexmarch.Engine;

/// <summary>The model, and plug-ins such as a range ring. Both come from the pool and go back to it.</summary>
public partial class BaseElement
{
    private Skin? _skin;

    public Skin? GetSkin() => _skin ??= skin?.Get<Skin>();

    public virtual Skin? GetObject() => GetSkin();

    public virtual Skin? GetObject(int index) => GetSkin();

    public virtual void Show()
    {
        GetSkin()?.Show();
        show = true;
    }

    public virtual void Hide()
    {
        GetSkin()?.Hide();
        show = false;
    }

    /// <summary>Does nothing while the element has a skin.</summary>
    protected void SetSkin(string skinName) => skin ??= ObjectService.single.MakeSkin(skinName, SceneObject);

    protected virtual void ClearSkin()
    {
        if (skin is not null)
            ObjectService.single.DestroyObj(skin);
        skin = null;
        _skin = null;
    }

    /// <summary>Fills an empty slot with a plug-in below the parent, or below the element without one.</summary>
    protected void SetPlugin<T>(ref T? slot, string pluginName, SceneObject? parent = null)
        where T : Component
    {
        if (slot is not null)
            return;
        slot = ObjectService.single.MakePlugin<T>(pluginName, parent ?? SceneObject);
        slot?.SceneObject.Active = true;
    }

    protected void ClearPlugin<T>(ref T? slot)
        where T : Component
    {
        if (slot is not null)
            ObjectService.single.DestroyObj(slot.SceneObject);
        slot = null;
    }
}
