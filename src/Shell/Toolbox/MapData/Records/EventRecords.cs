namespace Kiv.MapData;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>An event to raise.</summary>
public sealed record EventData(EventMode Mode, SubmitData? Content, byte Event) : SubmitData
{
    public object?[] Object() => [(byte)Mode, Positional.Packed(Content), Event];
}

/// <summary>An event bundle with its content packed.</summary>
public sealed record EventItem(byte Event, EventMode Mode, byte[]? Content) : SubmitData
{
    public static EventItem Read(Items items) => new(items.Byte(0), (EventMode)items.Byte(1), items.OptionalBytes(2));

    public object?[] Object() => [Event, (byte)Mode, Content];
}

/// <summary>The codes of events on one object.</summary>
public sealed record EventBody(DefineData Data) : SubmitData
{
    public List<byte> Current { get; } = [];

    public EventBody AddEvent(byte e)
    {
        Current.Add(e);
        return this;
    }

    public object?[] Object() => [Data.Object(), Current.ToArray()];
}

/// <summary>Events on the bundle's own object, and on others.</summary>
public sealed record EventContent : CheckedContent, SubmitData
{
    public List<byte> Current { get; } = [];
    public List<EventBody> Events { get; } = [];

    public object?[] Object() => [CheckGroups, Current.ToArray(), Positional.Array(Events)];
}
