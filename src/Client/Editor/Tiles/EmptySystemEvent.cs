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

    /// <summary>With the template to place.</summary>
    public static readonly SystemValue Assets = Gain;

    /// <summary>The stamps become part of the terrain.</summary>
    public static readonly SystemValue Merge = Gain;

    /// <summary>With the template of a stamp to place.</summary>
    public static readonly SystemValue Random = Gain;
}

/// <summary>What the tile editor's scene tells its page.</summary>
public static class EmptySystemMessage
{
    /// <summary>With the template that is placed from now on. Keys choose one too.</summary>
    public static readonly SystemValue Chosen = Gain;
}
