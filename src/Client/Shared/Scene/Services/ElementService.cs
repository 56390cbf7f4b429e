namespace Kiv;

using System.Numerics;
using Hexmarch;
using Kiv.Elements;

/// <summary>Makes and destroys elements, and finds the element of an entity. It lives as long as the process.</summary>
public sealed class ElementService : SlotRegistry<Element>, GameService
{
    public static ElementService single { get; private set; } = new();

    public void OnInit() { }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public T? MakeElement<T>(string type, string name, Vector3 position, Quaternion rotation)
        where T : class => MakeElement<T>($"{type}/{name}", position, rotation);

    /// <summary>
    /// Names come from maps that players made: one without a template is logged and gives no element.
    /// </summary>
    public T? MakeElement<T>(string name, Vector3 position, Quaternion rotation)
        where T : class
    {
        var obj = ObjectService.single.MakeElement(name);
        if (obj?.Get<BaseElement>() is not { } element || obj.Get<T>() is not { } wanted)
        {
            PlatformLog.Warning($"there is no template \"Elements/{name}\" with a {typeof(T).Name}");
            ObjectService.single.DestroyObj(obj);
            return null;
        }

        obj.Position = position;
        obj.Rotation = rotation;
        element.Init(Add(element));
        obj.Active = true;
        return wanted;
    }

    public void DestroyElement(Element element)
    {
        Remove(element);
        ObjectService.single.DestroyObj(element.GetSceneObject());
    }

    internal void Remove(Element element) => Remove(element.GetIndex(), element);
}
