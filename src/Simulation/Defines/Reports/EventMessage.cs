namespace Core.Defines;

/// <summary>An event of a battle object. The rules send it; the view and the map's events receive it.</summary>
public sealed class EventMessage
{
    public MessageEvent Event;

    /// <summary>
    /// A <see cref="SkillMessage"/>, <see cref="ChangeMessage"/> or <see cref="TouchMessage"/>, or null.
    /// </summary>
    public object? Content;
    public object?[]? Params;
}
