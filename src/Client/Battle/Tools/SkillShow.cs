namespace Kiv;

using System.Numerics;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv.Elements;

/// <summary>The icon of a skill or an item that has been dropped: it comes down on its target and is gone in a flash.</summary>
public class SkillShow : Component, AnimationHelper.Notice
{
    private const float Afterglow = 1;

    public Camera camera = null!;
    public Image image = null!;

    /// <summary>Moves the icon, and tells when it has landed.</summary>
    public AnimationManagerHelper animManager = null!;
    public AnimationHelper positionAnim = null!;
    public DefaultEffect? endEffect;

    private Vector3 position;
    private Element? element;

    public void SetDirect(DirectDefine direct) => SetSprite(Plates.Icon("Skill", direct.Icon));

    public void SetSprite(Texture? sprite) => image.Sprite = sprite;

    public void Show(Element target) => Show(target.GetRealPosition(), target);

    public void Show(Vector3 place) => Show(place, null);

    public void OnStart(string key) => image.SceneObject.Active = true;

    public void OnEnd(string key)
    {
        endEffect?.Show();
        image.SceneObject.Active = false;
        CallLater(nameof(Recovery), Recovery, Afterglow);
    }

    /// <summary>It stays over its target while that or the camera moves.</summary>
    protected override void EachLateFrame()
    {
        if (element?.IsExist() == true)
            position = element.GetRealPosition();
        SceneObject.Position = camera.ToScreen(position) with { Z = 0 };
    }

    private void Show(Vector3 place, Element? target)
    {
        position = place;
        element = target;
        CancelCalls(nameof(Recovery));
        SceneObject.Active = true;
        positionAnim.SetNotice(this);
        animManager.Forward();
    }

    private void Recovery() => SceneObject.Active = false;
}
