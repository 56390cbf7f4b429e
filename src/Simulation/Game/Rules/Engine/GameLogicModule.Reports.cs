namespace Game;

using System.Runtime.CompilerServices;
using Core.Basics;
using Core.Defines;
using Hexmarch;
using Kiv;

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
        report ??= new();
        build.UpdateEffect(report);
        Tell(static (view, build, report) => view.UpdateBuild(build, report), build, report);
    }

    public void UpdateUnit(Unit unit, UpdateResult? report)
    {
        report ??= new();
        unit.UpdateEffect(report);
        Tell(static (view, unit, report) => view.UpdateUnit(unit, report), unit, report);
    }

    public void UpdateNode(Node node, UpdateResult? report) =>
        Tell(static (view, node, report) => view.UpdateNode(node, report), node, report);

    public void UpdateItem(Item item, UpdateResult? report) =>
        Tell(static (view, item, report) => view.UpdateItem(item, report), item, report);

    public void UpdateArea(Area area, UpdateResult? report) =>
        Tell(static (view, area, report) => view.UpdateArea(area, report), area, report);

    /// <summary>
    /// The map's events listen to buildings, too, whether or not there is a view: they change the match.
    /// </summary>
    public void MessageBuild(Build build, EventMessage message)
    {
        Tell(static (view, build, message) => view.MessageBuild(build, message), build, message);
        _eventModule.HandleMessage((byte)message.Event, build, message);
    }

    public void MessageUnit(Unit unit, EventMessage message) =>
        Tell(static (view, unit, message) => view.MessageUnit(unit, message), unit, message);

    public void MessageNode(Node node, EventMessage message) =>
        Tell(static (view, node, message) => view.MessageNode(node, message), node, message);

    public void MessageItem(Item item, EventMessage message) =>
        Tell(static (view, item, message) => view.MessageItem(item, message), item, message);

    public void MessageArea(Area area, EventMessage message) =>
        Tell(static (view, area, message) => view.MessageArea(area, message), area, message);

    private void Tell<T, TNews>(
        Action<CoreMapHandle, T, TNews> tell,
        T thing,
        TNews news,
        [CallerMemberName] string what = ""
    )
    {
        if (transfer is not { } view)
            return;
        try
        {
            tell(view, thing, news);
        }
        catch (Exception e)
        {
            PlatformLog.Error(e, $"{what} Error");
        }
    }

    private void Tell<T>(Action<CoreMapHandle, T> tell, T thing, [CallerMemberName] string what = "") =>
        Tell(static (view, thing, tell) => tell(view, thing), thing, tell, what);

    /// <summary>A report of one field that had this value before.</summary>
    private static UpdateResult Changed(string field, object? old)
    {
        var report = new UpdateResult();
        report.AddField(field, old);
        return report;
    }

    private static EventMessage Say(MessageEvent what, params object?[]? values) =>
        new() { Event = what, Params = values is { Length: 0 } ? null : values };
}
