namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Changes the model of a showcase, and lets the player turn the new one.</summary>
public class ShowcaseSkin : Component
{
    /// <summary>The folder of the skins.</summary>
    public string type = "";

    /// <summary>Plays whenever the skin changes.</summary>
    public AnimationManagerHelper? anim;

    /// <summary>None when there is no template of the name that was asked for.</summary>
    public SceneObject? skin { get; private set; }

    public virtual void Set(string name)
    {
        skin = Replace(skin, name);
        SceneObject.Get<ModelDragRotate>()?.SetTarget(skin);
        if (skin is null)
            return;
        skin.LocalPosition = Vector3.Zero;
        skin.LocalScale = Vector3.One;
        skin.Active = true;
        Change();
    }

    public void Change() => anim?.Play();

    /// <summary>Takes the shown model away and makes the named one below this object.</summary>
    protected virtual SceneObject? Replace(SceneObject? shown, string name)
    {
        ObjectService.single.DestroyObj(shown);
        return ObjectService.single.MakeSkin($"{type}/{name}", SceneObject);
    }
}
