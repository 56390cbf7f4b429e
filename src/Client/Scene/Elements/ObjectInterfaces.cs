namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>Something in a scene that has an identity and an entity.</summary>
public interface CoreObject
{
    /// <summary>It casts by itself and waits for no player to confirm.</summary>
    bool IsAuto();
    bool IsExist();
    int GetIndex();
    object? GetId();
    Entity GetEntity();
    string GetName();
    string GetKey();
}

/// <summary>
/// Something with a place. Get and Set work on its entity; Update moves the scene object that shows it.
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

/// <summary>Something that is shown by one or more models, like the figures of a troop.</summary>
public interface RealObject : EngineObject
{
    bool IsDebug();
    DataObject? GetData();
    int GetTotal();

    /// <summary>How many models it shows.</summary>
    int GetNumber();
    Skin? GetObject();
    Skin? GetObject(int index);

    /// <summary>Where it is seen, which may lag behind its entity.</summary>
    Vector3 GetRealPosition();
    Quaternion GetRealRotation();
}

/// <summary>Something that stands for an object of the match.</summary>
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

/// <summary>Something that is kept in step over the network.</summary>
public interface SyncObject
{
    Halvex.Logic.NetworkEsse GetSync();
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
