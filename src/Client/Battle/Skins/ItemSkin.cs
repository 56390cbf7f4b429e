namespace Kiv;

using Hexmarch.Engine;

/// <summary>The looks of an item.</summary>
public class ItemSkin : SkinBase
{
    public MeshRenderer? renderer;

    /// <summary>Has the animation "Touch".</summary>
    public AnimationManagerHelper? anim;

    public void Touch() => anim?.Play("Touch");

    public void PickUp() => Warp($"PickUp-{key}");

    public void SetMaterial(Material? material) => renderer?.Materials = [material];
}
