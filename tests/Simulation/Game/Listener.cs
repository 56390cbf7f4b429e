namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;

/// <summary>A view that records every report as "time object event".</summary>
public class Listener : DispatchProxy
{
    private Match _match = null!;
    private readonly List<string> _heard = [];

    public static List<string> On(Match match)
    {
        var view = Create<CoreMapHandle, Listener>();
        var listener = (Listener)(object)view;
        listener._match = match;
        match.Logic.SetTransfer(view);
        return listener._heard;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? args)
    {
        var what = args is [_, var news] ? Text(news) : method!.Name[..^4];
        _heard.Add($"{_match.Logic.GameTime} {((CoreData)args![0]!).GetId()} {what}");
        return null;
    }

    private static string Text(object? news) =>
        news switch
        {
            EventMessage { Content: ChangeMessage { Change: var change } } => $"{change.type} {change.value}",
            EventMessage message => $"{message.Event} {string.Join(' ', message.Params ?? [])}".TrimEnd(),
            UpdateResult report => string.Join('+', report.GetFields().Concat(report.GetExtends())),
            _ => "",
        };
}
