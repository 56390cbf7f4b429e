/*
 * Turns table rows into templates for buildings, units, groups of units, items and areas. The
 * building, unit, group and item classes only hold columns, while the area template also has
 * logic. Each AreaFeature parses one row of a type and its named parameters, and Setting() folds
 * the list of them into a single AreaSetting. Call Setting() only after the columns are filled,
 * since its result does not follow later changes to the template.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

// Maps place things by template: a kind together with its level, its troops and what is special about it.

[KeyColumn(1)]
public sealed class DefineBuildTemplate : DefineBase
{
    [Column(2)]
    public string Name { get; set; } = "";

    [Column(3)]
    public int Level { get; set; }

    [Column(4)]
    public int BuildId { get; set; }

    /// <summary>
    /// Starts as an object built from null, so the property itself is not null even before a row is
    /// read.
    /// </summary>
    [Column(5)]
    public StrategyEffect Effect { get; set; } = new(null);

    [Column(6)]
    public int Health { get; set; }

    [Column(7)]
    public int CharacterId { get; set; }

    [Column(8)]
    public int CharacterLevel { get; set; }

    [Column(9)]
    public StrategyCustom Data { get; set; } = new();
}

[KeyColumn(1)]
public sealed class DefineUnitTemplate : DefineBase
{
    [Column(2)]
    public string Name { get; set; } = "";

    [Column(3)]
    public int Level { get; set; }

    [Column(4)]
    public int UnitId { get; set; }

    [Column(5)]
    public StrategyEffect Effect { get; set; } = new(null);

    [Column(6)]
    public int Health { get; set; }

    [Column(7)]
    public StrategyCustom Data { get; set; } = new();
}

/// <summary>Troops that come together.</summary>
public sealed class DefineUnitTemplateGroup : DefineBase
{
    [Column(1)]
    public TemplateSetting[] List { get; set; } = [];
}

/// <summary>So many troops of one template.</summary>
public readonly record struct TemplateSetting(int Id, int Number)
{
    public static TemplateSetting Read(object? data)
    {
        // The first cell is the template and the second the count: [12, 5] means five troops of
        // template 12.
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}

[KeyColumn(1)]
public sealed class DefineItemTemplate : DefineBase
{
    [Column(2)]
    public int ItemId { get; set; }

    [Column(3)]
    public int Health { get; set; }
}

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

    /// <summary>
    /// Effect and Data are optional and start as null here, unlike in the building and unit
    /// templates, so check them before use.
    /// </summary>
    [Column(12, Optional = true)]
    public StrategyEffect? Effect { get; set; }

    [Column(13, Optional = true)]
    public StrategyCustom? Data { get; set; }

    /// <summary>What the area does, gathered from the features; of two of one type the later one counts.</summary>
    public AreaSetting Setting()
    {
        // Each call builds a new object, so changing the result leaves the template alone. With no
        // features only AreaId is filled and the other fields stay 0.
        var setting = new AreaSetting { AreaId = AreaId };
        // Features apply in list order, and a type other than Call or Logic is passed over.
        foreach (var feature in Features)
        {
            if (feature.Type == AreaFeature.Call)
            {
                // The list becomes bits from the lowest up: [1, 0, 1] gives 1 + 4 = 5.
                setting.CallMode = feature.Flags("call_mode");
                setting.UnitTemplateId = feature.Number("template_id");
            }
            else if (feature.Type == AreaFeature.Logic)
            {
                setting.LogicMode = feature.Flags("logic_mode");
                // Copied only when present: a later Logic feature without direct_id keeps the id
                // from an earlier one, although LogicMode is overwritten each time. The same goes
                // for buff_id.
                if (feature.Params.ContainsKey("direct_id"))
                    setting.DirectId = feature.Number("direct_id");
                if (feature.Params.ContainsKey("buff_id"))
                    setting.BuffId = feature.Number("buff_id");
            }
        }
        return setting;
    }
}

public sealed class AreaFeature
{
    /// <summary>
    /// These codes are compared with the first cell of a feature row, so they must match the
    /// numbers in the table.
    /// </summary>
    public const int Logic = 1,
        Call = 2;

    public AreaFeature(object? data)
    {
        var row = TableRow.From(data);
        Type = row.Int(0);
        Params = row.Read(1, TableValue.Map);
    }

    public int Type { get; }
    public Dictionary<string, object?> Params { get; }

    /// <summary>
    /// An absent name is passed on as null and does not throw at the look-up. A caller that must
    /// know whether the name is there tests ContainsKey first, as Setting() does for the two ids.
    /// </summary>
    public int Number(string name) => TableValue.Int(Params.GetValueOrDefault(name));

    /// <summary>A list of 0 and 1 as the bits of one number, the first one lowest.</summary>
    public int Flags(string name) => MathTools.ConvertArrayToInt(TableValue.IntList(Params.GetValueOrDefault(name)));
}

/// <summary>What an area made from a template does.</summary>
public sealed class AreaSetting
{
    public int AreaId,
        LogicMode,
        DirectId,
        SkillId,
        BuffId,
        CallMode,
        UnitTemplateId;
}
