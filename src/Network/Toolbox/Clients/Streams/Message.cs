namespace Kiv.Halvex.Logic;

/// <summary>Who may send a message of a synchronised object.</summary>
public enum MessageExcuter : byte
{
    Owner,
    Agent,
    Observe,
}

/// <summary>
/// The two high bits of a message's code. <see cref="Both"/> masks them off, leaving the index of its method.
/// </summary>
public enum MessageType : byte
{
    None = 0,
    Both = 63,
    Cancel = 64,
    Standing = 128,
}

/// <summary>Makes a method of a synchronised object a network message.</summary>
/// <param name="method">The message's name, when it is not the method's.</param>
[AttributeUsage(AttributeTargets.Method)]
public class Message(MessageExcuter me, string? method = null) : Attribute
{
    public readonly MessageExcuter me = me;
    public readonly string? method = method;

    public MessageType type { get; protected init; }
}

/// <summary>A message of the agent that stands until it is cancelled.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class StandingMessage : Message
{
    public StandingMessage(bool cancel)
        : this(null, cancel) { }

    public StandingMessage(string? method, bool cancel)
        : base(MessageExcuter.Agent, method) => type = cancel ? MessageType.Cancel : MessageType.Standing;
}
