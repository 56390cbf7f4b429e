namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>An effect that is shown once.</summary>
public interface BaseEffect : Effect
{
    void Show();
    void Hide();
}

/// <summary>An effect that lasts until it is closed.</summary>
public interface SwitchEffect : Effect
{
    void Open();
    void Open(SceneObject origin);
    void Close();
}

public interface SprayEffect : SwitchEffect
{
    void Move(Vector3 position);
    void Move(Vector3 position, Quaternion rotation);
}

public interface RayEffect : Effect
{
    void Open();
    void Close();
    void Cast(SceneObject origin, float distance);
    void Cast(SceneObject origin, Vector3 end);
    void Cast(SceneObject origin, RayHitData hit);
}

public interface ColliderEffect : Effect
{
    void Open();
    void Close();
    void Size(float radius);
    void Hit(RayHitData hit);
}

/// <summary>A projectile: launched, moved in every frame, burst, and then returned to the pool by Clear.</summary>
public interface LaunchEffect : Effect
{
    void Launch(Vector3 position, Quaternion rotation);
    void Hit(RayHitData hit);
    void Move(Vector3 position);
    void Move(Vector3 position, Quaternion rotation);
    void Clear();
}

/// <summary>A projectile that grows in the muzzle during its cast's ready phase.</summary>
public interface PowerLaunchEffect : LaunchEffect
{
    void Ready(Vector3 position, Quaternion rotation);
    void Size(float size);
}
