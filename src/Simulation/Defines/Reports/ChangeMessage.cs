namespace Core.Defines;

/// <summary>Reports a change of one of the receiver's values.</summary>
public sealed class ChangeMessage
{
    public TaskType TaskType;
    public CoreData? Origin;
    public required Change Change;
}
