namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

// Keys for scenes and pages of one's own. The game itself neither sends nor answers them.
public partial class CoreSystemEvent
{
    public static readonly SystemValue ClickEvent = Gain;
    public static readonly SystemValue ChangeSize = Gain;
    public static readonly SystemValue ClearNode = Gain;
    public static readonly SystemValue UpdateUnitIndex = Gain;
    public static readonly SystemValue SavePosition = Gain;
    public static readonly SystemValue LoadPosition = Gain;
}

public partial class CoreSystemMessage
{
    public static readonly SystemValue Move = Gain;
    public static readonly SystemValue AttackBuild = Gain;
    public static readonly SystemValue AttackUnit = Gain;
    public static readonly SystemValue UpdateParam = Gain;
    public static readonly SystemValue ClickNode = Gain;
    public static readonly SystemValue ClickUnit = Gain;
    public static readonly SystemValue SaveNode = Gain;
    public static readonly SystemValue ChangeLevel = Gain;
    public static readonly SystemValue ChangeDirection = Gain;
    public static readonly SystemValue UpdateUnitIndex = Gain;
    public static readonly SystemValue LevelUp = Gain;
}

public partial class SingleSystemMessage
{
    public static readonly SystemValue Disband = Gain;
}
