namespace Game.Elements;

using System.Numerics;
using Game.Scripts.Panel;
using Hexmarch.Engine;
using Kiv;

/// <summary>Stands for a placed thing in the map editor. Its plate opens with the first detail that it has to show.</summary>
public class CreateElement : BaseElement
{
    /// <summary>Prefix of the plate's template name.</summary>
    public string panelKey = "";

    private OverlayItem? OverlayItem;

    /// <summary>The plate while it is open.</summary>
    public CreatePanel? Panel { get; private set; }
    public CreateSkin? CreateSkin => (skin ?? SceneObject).Get<CreateSkin>();

    public override Vector3 GetPosition() => SceneObject.Position;

    public override Quaternion GetRotation() => SceneObject.Rotation;

    public void SetName(string name) => OpenPanel()?.SetName(name);

    public void SetHealth(int troops) => OpenPanel()?.SetNum(troops);

    public void SetNotControl(bool notControl) => OpenPanel()?.SetNotControl(notControl);

    public void Set(int identity) => CreateSkin?.SetIdentity(identity);

    public void SetGroup(int group)
    {
        OpenPanel()?.SetGroup(group);
        CreateSkin?.SetGroup(group);
    }

    public void Clear()
    {
        OverlayService.single.CloseOverlayItem(OverlayItem);
        Panel = null;
    }

    /// <summary>The editor destroys what it removes; the plate lies on the canvas and would stay.</summary>
    protected override void WhenDestroyed()
    {
        Clear();
        OverlayItem?.SceneObject.Destroy();
        base.WhenDestroyed();
    }

    private CreatePanel? OpenPanel()
    {
        if (Panel is not null)
            return Panel;
        OverlayService.single.OpenOverlayItem($"{panelKey}Create", ref OverlayItem, this);
        return Panel = OverlayItem as CreatePanel;
    }
}
