namespace Game.Defines;

/// <summary>The behaviour of an area created from a template.</summary>
public sealed class AreaSetting
{
    public int AreaId;
    public int LogicMode;
    public int DirectId;
    public int SkillId;
    public int BuffId;
    public int CallMode;
    public int UnitTemplateId;
}
