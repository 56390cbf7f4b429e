namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>The visible body of an element. Unless a skin knows better, it is its own scene object.</summary>
public abstract class SkinBase : Component, Skin
{
    /// <summary>Part of the names of its effects.</summary>
    public string key = "";
    public float height,
        radius;

    public virtual string GetKey() => key;

    public virtual float GetHeight() => height;

    public float GetRadius() => radius;

    public SceneObject GetSceneObject() => SceneObject;

    public Vector3 GetPosition() => SceneObject.Position;

    public Quaternion GetRotation() => SceneObject.Rotation;

    public virtual Vector3 GetForward() => SceneObject.Forward;

    /// <summary>A skin stands where its element does.</summary>
    public virtual void SetPosition(Vector3 position) { }

    public virtual void SetRotation(Quaternion rotation) => SceneObject.Rotation = rotation;

    public virtual void Show() => SceneObject.Active = true;

    public virtual void Hide() => SceneObject.Active = false;

    /// <summary>Plays a short effect of "Effects/Other" that pools itself; false when there is no such template.</summary>
    protected bool Warp(string name, float above = 0)
    {
        var effect = ObjectService.single.MakeEffect(
            $"Other/{name}",
            GetPosition() + Vector3.UnitY * above,
            GetRotation()
        );
        effect?.Get<BaseEffect>()?.Show();
        return effect is not null;
    }
}
