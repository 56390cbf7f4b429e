namespace Game;

using Core.Defines;
using Game.Basics;

/// <summary>Items in the way: troops clear them and lose as many men as it takes.</summary>
public partial class GameLogicModule
{
    public void TouchItem(GameItem item, GameUnit unit)
    {
        var lies = item.BattleProp.Health;
        var comes = unit.BattleProp.Health;
        if (lies > comes)
        {
            item.BattleProp.Health = lies - comes;
            UpdateItem(item, Changed(DefineType.Health, lies));
        }
        else
        {
            item.BattleProp.Health = 0;
            MessageItem(item, Say(MessageEvent.Destroy));
            DestroyItem(item);
        }

        if (comes > lies)
        {
            SetHealth(unit, comes - lies);
        }
        else
        {
            unit.BattleProp.Health = 0;
            MessageUnit(unit, Say(MessageEvent.Destroy));
            DestroyUnit(unit);
        }
    }
}
