namespace Game.Basics;

using Core.Basics;
using Core.Defines;
using Game.Defines;

/// <summary>An area of a match. It may patrol along roads or spawn troops.</summary>
public class GameArea(IAttrProvider? provider = null) : Area(provider)
{
    private const int MinCellTime = 1000;

    /// <summary>The troops of the first wave, and the increase with each further wave.</summary>
    public int DefaultValue,
        AddValue;

    /// <summary>A <see cref="MapAction"/>.</summary>
    public int ActionType;
    public DefineAreaTemplate? Template;
    public int UnitTemplateId;
    public GameAccount? Account;
    public int Number;

    public override void UpdateEffect(UpdateResult? r)
    {
        if (!ChangesAbilities(r))
            return;
        AbilityProp.ApplyEffect(AbilityProp.GenerateEffect(this), this, true);
        Update(ref MoveProp.Speed, Math.Max(AbilityProp.Attr.SpeedResult, MinCellTime), DefineType.Speed, r);
        if (DirectId >= 1)
            AbilityProp.DirectIds = [.. AbilityProp.DirectIds, DirectId];
    }

    public void FormatAreaTemplate(DefineAreaTemplate template)
    {
        var setting = template.Setting();
        Template = template;
        IntervalTime = template.IntervalTime;
        LogicMode = setting.LogicMode;
        DirectId = setting.DirectId;
        BuffId = setting.BuffId;
        CallMode = setting.CallMode;
        UnitTemplateId = setting.UnitTemplateId;
        if (template.SustainedTime > 0)
            EndTime = StartTime + template.SustainedTime * 1000L;
        OpenNumber = 0;
        OpenSustainedTime = template.OpenSustainedTime;
        OpenWaitTime = template.OpenWaitTime;
        CanMove = template.CanMove;
    }
}
