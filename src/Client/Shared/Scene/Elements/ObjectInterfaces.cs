namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>A scene object with an identity and an entity.</summary>
public interface CoreObject
{
    /// <summary>Whether it casts automatically, without the player's confirmation.</summary>
    bool IsAuto();
    bool IsExist();
    int GetIndex();
    object? GetId();
    Entity GetEntity();
    string GetName();
    string GetKey();
}

/// <summary>
/// An object with a position. Get and Set work on its entity; Update moves the scene object that shows it.
/// </summary>
public interface EngineObject : CoreObject
{
    float GetRadius();
    float GetHeight();
    Vector3 GetPosition();
    Quaternion GetRotation();
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void UpdatePosition(Vector3 position);
    void UpdateRotation(Quaternion rotation);
    SceneObject GetSceneObject();
}

/// <summary>An object that is drawn as one or more models, like the figures of a troop.</summary>
public interface RealObject : EngineObject
{
    bool IsDebug();
    DataObject? GetData();
    int GetTotal();

    /// <summary>How many models it shows.</summary>
    int GetNumber();
    Skin? GetObject();
    Skin? GetObject(int index);

    /// <summary>The displayed position, which may lag behind the entity's.</summary>
    Vector3 GetRealPosition();
    Quaternion GetRealRotation();
}

/// <summary>The view of an object of the match.</summary>
public interface DefineObject
{
    DefineData? GetDefineData();
    IdentityData? GetIdentityData();

    /// <summary>One of the byte codes of <see cref="DefineType"/>.</summary>
    byte GetDataType();
    Vector2Int GetNode();
}

public interface SelectObject
{
    void Select();
    void Cancel();
}

public interface SignObject
{
    void Open();
    void Close();
}

public interface DataObject : CoreObject
{
    bool IsEnemy(DataObject target);
    bool IsPartner(DataObject target);
    int GetIdentity();
}

public interface ClearObject
{
    void Clear();
}
