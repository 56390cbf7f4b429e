namespace Kiv;

using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv.Elements;

/// <summary>
/// The base of everything on a map. It ties together a pooled scene object with its skin, an entity that the entity
/// systems move, and a slot in <see cref="ElementService"/>. A pooled element keeps its field values.
/// </summary>
public partial class BaseElement : Component, Element
{
    public int index;
    public string key = "";

    /// <summary>Seconds that it stays after <see cref="Recovery"/> when <see cref="delayDestroy"/> is set.</summary>
    public float destroyTime;
    public SceneObject? skin;
    public bool show;

    /// <summary>True from <see cref="Init"/> until <see cref="Recovery"/>.</summary>
    public bool exist;
    public bool auto;
    public bool debug;
    public bool delayDestroy;
    public Entity entity;

    public bool IsAuto() => auto;

    public bool IsDebug() => debug;

    public bool IsExist() => exist;

    public bool IsShow() => show;

    public int GetIndex() => index;

    public string GetName() => SceneObject.Name;

    public SceneObject GetSceneObject() => SceneObject;

    public DataObject? GetData() => null;

    public virtual Entity GetEntity() => entity;

    public virtual object? GetId() => 0;

    public virtual string GetKey() => "";

    public virtual byte GetDataType() => 0;

    public virtual float GetRadius() => 0;

    public virtual float GetHeight() => 1;

    public virtual int GetTotal() => 1;

    public virtual int GetNumber() => 1;

    public virtual DefineData? GetDefineData() => null;

    public virtual IdentityData? GetIdentityData() => null;

    public virtual Vector2Int GetNode() => default;

    public virtual void Select() { }

    public virtual void Cancel() { }

    public virtual void OnMessage(EventMessage message) { }

    /// <summary>Activates the element in this registry slot, at the scene object's position.</summary>
    public void Init(int i)
    {
        index = i;
        exist = true;
        InitEntity();
        OnInit();
    }

    public void Recovery()
    {
        if (!exist)
            return;
        OnRecovery();
        exist = false;
        CallLater(nameof(Destroy), Destroy, delayDestroy ? destroyTime : 0);
    }

    public void Log(string key) => ObjectLog.Write(this, key);

    public void Log(string title, string format, params ReadOnlySpan<object?> arguments) =>
        ObjectLog.Write(this, title, format, arguments);

    public void DebugLog(string key) => ObjectLog.Error(this, key);

    public void DebugLog(string title, string format, params ReadOnlySpan<object?> arguments) =>
        ObjectLog.Error(this, title, format, arguments);

    public virtual void OnInit() { }

    protected virtual void OnRecovery() { }

    protected virtual void FormatExtend(object?[] objects) { }

    protected virtual void OnDestroyElement() => ElementService.single.DestroyElement(this);

    /// <summary>
    /// The registry and the entity world outlive the scene, so an element destroyed with its scene is removed from
    /// both.
    /// </summary>
    protected override void WhenDestroyed()
    {
        exist = false;
        ElementService.single.Remove(this);
        Stage.World?.Destroy(entity);
        entity = Entity.Null;
    }

    private void Destroy()
    {
        delayDestroy = false;
        if (!ObjectService.IsInWorld)
            return;
        OnDestroyElement();
        OnDestroyEntity();
    }
}
