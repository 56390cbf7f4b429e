namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the tile editor's page asks of its scene.</summary>
public static class EmptySystemEvent
{
    /// <summary>From now on the pointer places blocks, covers, items or stamps.</summary>
    public static readonly SystemValue Block = Gain,
        Plane = Gain,
        Item = Gain,
        Sub = Gain;

    /// <summary>From now on it places nothing.</summary>
    public static readonly SystemValue Area = Gain;

    /// <summary>With the template to place.</summary>
    public static readonly SystemValue Assets = Gain;

    /// <summary>The stamp that was placed last stays, or goes.</summary>
    public static readonly SystemValue Confirm = Gain,
        Cancel = Gain;

    /// <summary>The stamps become part of the terrain.</summary>
    public static readonly SystemValue Merge = Gain;

    /// <summary>With the template of a stamp to place.</summary>
    public static readonly SystemValue Random = Gain;

    /// <summary>Between editing and looking around.</summary>
    public static readonly SystemValue Switch = Gain;

    /// <summary>A control stands in for the left button: it goes down, and up, on the cell under the pointer.</summary>
    public static readonly SystemValue ActionStart = Gain,
        ActionEnd = Gain;
}

/// <summary>What the tile editor's scene tells its page.</summary>
public static class EmptySystemMessage
{
    /// <summary>A stamp waits to be kept or taken back; then none does.</summary>
    public static readonly SystemValue NeedConfirm = Gain,
        Building = Gain;

    /// <summary>With whether the pointer edits.</summary>
    public static readonly SystemValue Editing = Gain;

    /// <summary>With the template that is placed from now on. Keys choose one too.</summary>
    public static readonly SystemValue Chosen = Gain;
}
