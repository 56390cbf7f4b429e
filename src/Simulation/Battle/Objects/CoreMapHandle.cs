namespace Core.Defines;

using global::Core.Basics;

/// <summary>
/// Reports of what happens on the map. The battle modules send them to the rule engine, which passes them to the view,
/// directly or through a queue.
/// </summary>
public interface CoreMapHandle
{
    void CreateNode(Node node);
    void CreateUnit(Unit unit);
    void CreateBuild(Build build);
    void CreateItem(Item item);
    void CreateArea(Area area);

    void UpdateNode(Node node, UpdateResult? result);
    void UpdateUnit(Unit unit, UpdateResult? result);
    void UpdateBuild(Build build, UpdateResult? result);
    void UpdateItem(Item item, UpdateResult? result);
    void UpdateArea(Area area, UpdateResult? result);

    void MessageNode(Node node, EventMessage message);
    void MessageUnit(Unit unit, EventMessage message);
    void MessageBuild(Build build, EventMessage message);
    void MessageItem(Item item, EventMessage message);
    void MessageArea(Area area, EventMessage message);

    void DestroyNode(Node node);
    void DestroyUnit(Unit unit);
    void DestroyBuild(Build build);
    void DestroyItem(Item item);
    void DestroyArea(Area area);
}
