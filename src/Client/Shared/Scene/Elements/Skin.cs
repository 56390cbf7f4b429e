namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine;

/// <summary>The visible model of an element. Positions and rotations are in the world.</summary>
public interface Skin
{
    float GetRadius();
    float GetHeight();
    void SetRotation(Quaternion rotation);
    void SetPosition(Vector3 position);
    Quaternion GetRotation();
    Vector3 GetPosition();
    void Show();
    void Hide();
    string GetKey();
    SceneObject GetSceneObject();
}

/// <summary>A model that aims and shoots.</summary>
public interface CastSkin : Skin
{
    void LookAt(Vector3 position);

    /// <summary>The vertical aim, in degrees.</summary>
    void SetAngle(float angle);

    /// <summary>The muzzle that the skill's projectiles leave.</summary>
    SceneObject? GetOrigin(SkillDefine skill);
}

/// <summary>The model of something that can be hit.</summary>
public interface LifeSkin : Skin;

public interface TargetSkin : CastSkin, LifeSkin
{
    void Idle();
    void Run();
    void Walk();
}
