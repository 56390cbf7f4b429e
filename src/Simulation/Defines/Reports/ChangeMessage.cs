namespace Core.Defines;

using Hexmarch;

/// <summary>A value of the receiver changes.</summary>
public sealed class ChangeMessage
{
    public TaskType TaskType;
    public CoreData? Origin;
    public required Change Change;
}
