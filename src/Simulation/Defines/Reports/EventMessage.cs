namespace Core.Defines;

using Hexmarch;

/// <summary>Something that happened to a battle object: rules send it, the view and the map's events listen.</summary>
public sealed class EventMessage
{
    public MessageEvent Event;

    /// <summary>
    /// A <see cref="SkillMessage"/>, <see cref="ChangeMessage"/> or <see cref="TouchMessage"/> where the event has one.
    /// </summary>
    public object? Content;
    public object?[]? Params;
}
