/*
 * Maps one row of the area template table to properties and turns its Features into an AreaSetting
 * on request. Column 1 is the key, so the properties start at column 2. Setting walks the features
 * in array order and builds a new object at each call, so changing the result leaves the row as it
 * was.
 */
namespace Game.Defines;

using global::Core.Defines;

[KeyColumn(1)]
public sealed class DefineAreaTemplate : DefineBase
{
    [Column(2)]
    public string Name { get; set; } = "";

    [Column(3)]
    public int AreaId { get; set; }

    [Column(4)]
    public int Range { get; set; }

    [Column(5)]
    public int SustainedTime { get; set; }

    [Column(6)]
    public int IntervalTime { get; set; }

    [Column(7)]
    public int OpenSustainedTime { get; set; }

    [Column(8)]
    public int OpenWaitTime { get; set; }

    [Column(9)]
    public string Skin { get; set; } = "";

    [Column(10)]
    public AreaFeature[] Features { get; set; } = [];

    [Column(11, Optional = true)]
    public bool CanMove { get; set; }

    [Column(12, Optional = true)]
    public StrategyEffect? Effect { get; set; }

    [Column(13, Optional = true)]
    public StrategyCustom? Data { get; set; }

    /// <summary>
    /// Builds the area's settings from the features. A later feature overrides an earlier one of its type.
    /// </summary>
    public AreaSetting Setting()
    {
        var setting = new AreaSetting { AreaId = AreaId };
        foreach (var feature in Features)
        {
            if (feature.Type == AreaFeature.Call)
            {
                // The flags become a mask: [1, 0, 1] gives 1 + 4 = 5.
                setting.CallMode = feature.Flags("call_mode");
                setting.UnitTemplateId = feature.Number("template_id");
            }
            else if (feature.Type == AreaFeature.Logic)
            {
                setting.LogicMode = feature.Flags("logic_mode");
                // The ids are set only if their key is present, so an earlier feature's value
                // survives. A Logic feature with direct_id 7, then one with only buff_id 3, gives
                // DirectId 7 and BuffId 3.
                if (feature.Params.ContainsKey("direct_id"))
                    setting.DirectId = feature.Number("direct_id");
                if (feature.Params.ContainsKey("buff_id"))
                    setting.BuffId = feature.Number("buff_id");
            }
        }
        return setting;
    }
}
