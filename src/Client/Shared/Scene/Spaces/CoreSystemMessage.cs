namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What a map scene tells its page.</summary>
public partial class CoreSystemMessage : SystemMessage
{
    /// <summary>The Escape key.</summary>
    public static readonly SystemValue GameBack = Gain;

    // The scene is ready: for the first time, and once more.
    public static readonly SystemValue GameConnect = Gain;
    public static readonly SystemValue GameReconnect = Gain;

    // A skill or an item is dropped: on a target, with its cell bytes as an object, or on nothing.
    public static readonly SystemValue HandleSelectUnit = Gain;
    public static readonly SystemValue HandleSelectBuild = Gain;
    public static readonly SystemValue HandleSelectNode = Gain;

    /// <summary>A skill or item was let go without a target. Carries the key of the advice, which may be empty.</summary>
    public static readonly SystemValue HandleCancel = Gain;

    // A drag from the HUD has a new target, with its world position as an object, or has lost it.
    public static readonly SystemValue HandleSelectTarget = Gain;
    public static readonly SystemValue HandleCancelTarget = Gain;

    // With the hero's way, or with its end alone where he cannot go.
    public static readonly SystemValue UnitMove = Gain;

    // With a building's cell as an object.
    public static readonly SystemValue CancelAuto = Gain;

    /// <summary>A building is chosen while machines are sent. Carries its cell "x,y", which is its row's id.</summary>
    public static readonly SystemValue SelectMachineBuild = Gain;

    // With the building's info: it was clicked, joined the formation, left it.
    public static readonly SystemValue ClickBuild = Gain;
    public static readonly SystemValue SelectBuild = Gain;
    public static readonly SystemValue CancelBuild = Gain;

    public static readonly SystemValue Click = Gain;
    public static readonly SystemValue DragStart = Gain;
    public static readonly SystemValue DragMove = Gain;
    public static readonly SystemValue DragEnd = Gain;

    // The camera was panned; zoomed, with the step; the view became "default", "table" or "machine".
    public static readonly SystemValue ChangeMove = Gain;
    public static readonly SystemValue ChangeSize = Gain;
    public static readonly SystemValue ChangeMode = Gain;

    /// <summary>Carries a <see cref="MarchOrder"/>.</summary>
    public static readonly SystemValue GoTo = Gain;

    // A drag from a building begins, reaches a target (its relation, then its info), loses it, ends.
    public static readonly SystemValue StartSelectBuild = Gain;
    public static readonly SystemValue SelectSelectBuild = Gain;
    public static readonly SystemValue CancelSelectBuild = Gain;
    public static readonly SystemValue EndSelectBuild = Gain;
}
