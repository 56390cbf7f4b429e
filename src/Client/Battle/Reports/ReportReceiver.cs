/*
 * Funnels the engine's create, update, message and destroy calls through Take, which copies the
 * object into an ObjectState and hands a Report to the Receive of a subclass. The copy is made
 * inside the engine's own call, before Receive runs, so a subclass may keep the report and play it
 * later. Objects that ObjectState.Of does not know yield no report.
 */
namespace Kiv;

using global::Core.Basics;
using global::Core.Defines;

/// <summary>One report of the rules to the view.</summary>
public readonly record struct Report(Report.Type Kind, ObjectState State, UpdateResult? Result, EventMessage? Message)
{
    /// <summary>
    /// Of the reports that Take builds, only an Update can carry a Result, which may still be null,
    /// and only a Message carries a Message.
    /// </summary>
    public enum Type
    {
        Create,
        Update,
        Message,
        Destroy,
    }
}

/// <summary>Turns the twenty calls of the rule engine into reports, on the thread that plays the frames.</summary>
public abstract class ReportReceiver : CoreMapHandle
{
    public void CreateNode(Node node) => Take(Report.Type.Create, node);

    public void CreateUnit(Unit unit) => Take(Report.Type.Create, unit);

    public void CreateBuild(Build build) => Take(Report.Type.Create, build);

    public void CreateItem(Item item) => Take(Report.Type.Create, item);

    public void CreateArea(Area area) => Take(Report.Type.Create, area);

    public void UpdateNode(Node node, UpdateResult? result) => Take(Report.Type.Update, node, result);

    public void UpdateUnit(Unit unit, UpdateResult? result) => Take(Report.Type.Update, unit, result);

    public void UpdateBuild(Build build, UpdateResult? result) => Take(Report.Type.Update, build, result);

    public void UpdateItem(Item item, UpdateResult? result) => Take(Report.Type.Update, item, result);

    public void UpdateArea(Area area, UpdateResult? result) => Take(Report.Type.Update, area, result);

    public void MessageNode(Node node, EventMessage message) => Take(Report.Type.Message, node, message: message);

    public void MessageUnit(Unit unit, EventMessage message) => Take(Report.Type.Message, unit, message: message);

    public void MessageBuild(Build build, EventMessage message) => Take(Report.Type.Message, build, message: message);

    public void MessageItem(Item item, EventMessage message) => Take(Report.Type.Message, item, message: message);

    public void MessageArea(Area area, EventMessage message) => Take(Report.Type.Message, area, message: message);

    public void DestroyNode(Node node) => Take(Report.Type.Destroy, node);

    public void DestroyUnit(Unit unit) => Take(Report.Type.Destroy, unit);

    public void DestroyBuild(Build build) => Take(Report.Type.Destroy, build);

    public void DestroyItem(Item item) => Take(Report.Type.Destroy, item);

    public void DestroyArea(Area area) => Take(Report.Type.Destroy, area);

    /// <summary>
    /// Runs within the engine's call, which waits for it. A lambda cannot capture an in parameter,
    /// so copy the report to a local before deferring it.
    /// </summary>
    protected abstract void Receive(in Report report);

    private void Take(Report.Type kind, CoreData source, UpdateResult? result = null, EventMessage? message = null)
    {
        // A Unit that is not a GameUnit, for example, matches no case there, gives null and is
        // dropped.
        if (ObjectState.Of(source) is { } state)
            Receive(new(kind, state, result, message));
    }
}
