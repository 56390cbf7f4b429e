/*
 * Creates logic objects from named templates through ObjectService and hands back the component
 * the caller asks for. MakeLogic registers the logic in a slot and tells it the index, which
 * DestroyLogic later uses to free that slot.
 */
namespace Kiv;

/// <summary>Makes and destroys the logic objects of the templates below "Logics".</summary>
public sealed class AiLogicService : SlotRegistry<Logic>, GameService
{
    public static AiLogicService single { get; private set; } = new();

    public void OnInit() { }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public T? MakeLogic<T>(string name)
        where T : class
    {
        var logic = Make(name);
        // The slot is taken first because Init needs its index.
        logic?.Init(Add(logic));
        return logic?.SceneObject.Get<T>();
    }

    /// <summary>A logic that takes no slot.</summary>
    public T? MakeLogicTmp<T>(string name)
        where T : class
    {
        var logic = Make(name);
        // Index 0 stands for having no slot.
        logic?.Init(0);
        return logic?.SceneObject.Get<T>();
    }

    public void DestroyLogic(BaseLogic logic)
    {
        Remove(logic.GetIndex(), logic);
        ObjectService.single.DestroyObj(logic.SceneObject);
    }

    private static BaseLogic? Make(string name)
    {
        var obj = ObjectService.single.MakeLogic(name);
        // The object is activated before its logic is looked up and initialised.
        obj?.Active = true;
        return obj?.Get<BaseLogic>();
    }
}
