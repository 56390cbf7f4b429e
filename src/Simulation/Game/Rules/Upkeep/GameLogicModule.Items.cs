namespace Game;

using Core.Defines;
using Game.Basics;

/// <summary>A unit touches an item: both lose the smaller of their two health values.</summary>
public partial class GameLogicModule
{
    public void TouchItem(GameItem item, GameUnit unit)
    {
        var itemHealth = item.BattleProp.Health;
        var unitHealth = unit.BattleProp.Health;
        if (itemHealth > unitHealth)
        {
            item.BattleProp.Health = itemHealth - unitHealth;
            UpdateItem(item, Changed(DefineType.Health, itemHealth));
        }
        else
        {
            item.BattleProp.Health = 0;
            MessageItem(item, NewMessage(MessageEvent.Destroy));
            DestroyItem(item);
        }

        if (unitHealth > itemHealth)
        {
            SetHealth(unit, unitHealth - itemHealth);
        }
        else
        {
            unit.BattleProp.Health = 0;
            MessageUnit(unit, NewMessage(MessageEvent.Destroy));
            DestroyUnit(unit);
        }
    }
}
