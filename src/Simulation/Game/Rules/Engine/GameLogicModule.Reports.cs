/*
 * Passes updates and messages about buildings, units, nodes, items and areas to the view held in
 * transfer. The public methods hand a static lambda to ReportToView, which does nothing without a
 * view and logs what a listener throws. Work that the match itself depends on, UpdateEffect and
 * the map events, stays outside that guard, so it runs either way and its exceptions reach the
 * caller.
 */
namespace Game;

using System.Runtime.CompilerServices;
using Core.Basics;
using Core.Defines;
using Hexmarch;

/// <summary>
/// Reports every change of the world to the view. A match also runs without a listener, and a listener that throws
/// changes nothing in it.
/// </summary>
public partial class GameLogicModule
{
    public CoreMapHandle? transfer { get; set; }

    public void SetTransfer(CoreMapHandle? sink) => transfer = sink;

    public void UpdateBuild(Build build, UpdateResult? report)
    {
        // The report is created even without a view, because UpdateEffect needs one. It runs
        // first, so the view gets the report after UpdateEffect has handled it.
        report ??= new();
        build.UpdateEffect(report);
        ReportToView(static (view, build, report) => view.UpdateBuild(build, report), build, report);
    }

    public void UpdateUnit(Unit unit, UpdateResult? report)
    {
        report ??= new();
        unit.UpdateEffect(report);
        ReportToView(static (view, unit, report) => view.UpdateUnit(unit, report), unit, report);
    }

    public void UpdateNode(Node node, UpdateResult? report) =>
        ReportToView(static (view, node, report) => view.UpdateNode(node, report), node, report);

    public void UpdateItem(Item item, UpdateResult? report) =>
        ReportToView(static (view, item, report) => view.UpdateItem(item, report), item, report);

    public void UpdateArea(Area area, UpdateResult? report) =>
        ReportToView(static (view, area, report) => view.UpdateArea(area, report), area, report);

    /// <summary>
    /// Building messages also go to the map events, with or without a view, because events change the match.
    /// </summary>
    public void MessageBuild(Build build, EventMessage message)
    {
        ReportToView(static (view, build, message) => view.MessageBuild(build, message), build, message);
        // Events come after the view. A listener that throws cannot stop them, since ReportToView
        // has caught the exception by then.
        _eventModule.HandleMessage((byte)message.Event, build, message);
    }

    public void MessageUnit(Unit unit, EventMessage message) =>
        ReportToView(static (view, unit, message) => view.MessageUnit(unit, message), unit, message);

    public void MessageNode(Node node, EventMessage message) =>
        ReportToView(static (view, node, message) => view.MessageNode(node, message), node, message);

    public void MessageItem(Item item, EventMessage message) =>
        ReportToView(static (view, item, message) => view.MessageItem(item, message), item, message);

    public void MessageArea(Area area, EventMessage message) =>
        ReportToView(static (view, area, message) => view.MessageArea(area, message), area, message);

    /// <summary>
    /// The object and payload are passed as arguments so that the lambdas can be static and capture
    /// nothing. The compiler fills in name with the calling method, so a failure in UpdateUnit is
    /// logged as "UpdateUnit Error".
    /// </summary>
    private void ReportToView<T, TPayload>(
        Action<CoreMapHandle, T, TPayload> send,
        T obj,
        TPayload payload,
        [CallerMemberName] string name = ""
    )
    {
        if (transfer is not { } view)
            return;
        try
        {
            send(view, obj, payload);
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, $"{name} Error");
        }
    }

    /// <summary>
    /// For calls without a payload, send itself travels as the payload. The name is passed on
    /// explicitly, or the log would show ReportToView instead of the real caller.
    /// </summary>
    private void ReportToView<T>(Action<CoreMapHandle, T> send, T obj, [CallerMemberName] string name = "") =>
        ReportToView(static (view, obj, send) => send(view, obj), obj, send, name);

    /// <summary>Creates a report of one changed field with its old value.</summary>
    internal static UpdateResult Changed(string field, object? old)
    {
        var report = new UpdateResult();
        report.AddField(field, old);
        return report;
    }

    /// <summary>
    /// A call without values yields an empty array, which becomes null, so Params is either null or
    /// has at least one entry.
    /// </summary>
    internal static EventMessage NewMessage(MessageEvent name, params object?[]? values) =>
        new() { Event = name, Params = values is { Length: 0 } ? null : values };
}
