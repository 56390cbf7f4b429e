namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

// Keys for scenes and pages of one's own. The game itself neither sends nor answers them.
public partial class CoreSystemEvent
{
    public static readonly SystemValue ClickEvent = Gain,
        ChangeSize = Gain,
        ClearNode = Gain,
        UpdateUnitIndex = Gain,
        SavePosition = Gain,
        LoadPosition = Gain;
}

public partial class CoreSystemMessage
{
    public static readonly SystemValue Move = Gain,
        AttackBuild = Gain,
        AttackUnit = Gain,
        UpdateParam = Gain,
        ClickNode = Gain,
        ClickUnit = Gain,
        SaveNode = Gain,
        ChangeLevel = Gain,
        ChangeDirection = Gain,
        UpdateUnitIndex = Gain,
        LevelUp = Gain;
}

public partial class SingleSystemMessage
{
    public static readonly SystemValue Disband = Gain;
}
