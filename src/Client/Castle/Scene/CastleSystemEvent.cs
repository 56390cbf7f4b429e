namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the castle's page asks of its scene.</summary>
public class CastleSystemEvent : SystemMessage
{
    /// <summary>Into the phases edit, scout, attack and home.</summary>
    public static readonly SystemValue Edit = Gain,
        Search = Gain,
        Attack = Gain,
        Back = Gain;
    public static readonly SystemValue Save = Gain;

    /// <summary>A drag out of the palette begins, with the element's id, and ends.</summary>
    public static readonly SystemValue PickBuilding = Gain,
        PlaceDrop = Gain;

    /// <summary>The building that is held goes back into the palette.</summary>
    public static readonly SystemValue TakeBack = Gain;

    /// <summary>The number of a <see cref="CastleGameSpace.EditMode"/>.</summary>
    public static readonly SystemValue EditMode = Gain;

    /// <summary>To the main menu.</summary>
    public static readonly SystemValue Quit = Gain;
}
