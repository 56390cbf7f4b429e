namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;
using Kiv;

// Maps place things by template: a kind together with its level, its troops and what is special about it.

public sealed class DefineBuildTemplate : DefineBase
{
    public string Name { get; set; } = "";
    public int Level { get; set; }
    public int BuildId { get; set; }
    public StrategyEffect Effect { get; set; } = new(null);
    public int Health { get; set; }
    public int CharacterId { get; set; }
    public int CharacterLevel { get; set; }
    public StrategyCustom Data { get; set; } = new();

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Name = row.Text(2);
        Level = row.Int(3);
        BuildId = row.Int(4);
        Effect = row.Read(5, value => new StrategyEffect(value, AttrProvider));
        Health = row.Int(6);
        CharacterId = row.Int(7);
        CharacterLevel = row.Int(8);
        Data = row.Read(9, value => new StrategyCustom(value));
    }
}

public sealed class DefineUnitTemplate : DefineBase
{
    public string Name { get; set; } = "";
    public int Level { get; set; }
    public int UnitId { get; set; }
    public StrategyEffect Effect { get; set; } = new(null);
    public int Health { get; set; }
    public StrategyCustom Data { get; set; } = new();

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Name = row.Text(2);
        Level = row.Int(3);
        UnitId = row.Int(4);
        Effect = row.Read(5, value => new StrategyEffect(value, AttrProvider));
        Health = row.Int(6);
        Data = row.Read(7, value => new StrategyCustom(value));
    }
}

/// <summary>Troops that come together.</summary>
public sealed class DefineUnitTemplateGroup : DefineBase
{
    public TemplateSetting[] List { get; set; } = [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        List = row.List(1, TemplateSetting.Read);
    }
}

/// <summary>So many troops of one template.</summary>
public readonly record struct TemplateSetting(int Id, int Number)
{
    public static TemplateSetting Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}

public sealed class DefineItemTemplate : DefineBase
{
    public int ItemId { get; set; }
    public int Health { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        ItemId = row.Int(2);
        Health = row.Int(3);
    }
}

public sealed class DefineAreaTemplate : DefineBase
{
    public string Name { get; set; } = "";
    public int AreaId { get; set; }
    public int Range { get; set; }
    public int SustainedTime { get; set; }
    public int IntervalTime { get; set; }
    public int OpenSustainedTime { get; set; }
    public int OpenWaitTime { get; set; }
    public string Skin { get; set; } = "";
    public AreaFeature[] Features { get; set; } = [];
    public bool CanMove { get; set; }
    public StrategyEffect? Effect { get; set; }
    public StrategyCustom? Data { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Name = row.Text(2);
        AreaId = row.Int(3);
        Range = row.Int(4);
        SustainedTime = row.Int(5);
        IntervalTime = row.Int(6);
        OpenSustainedTime = row.Int(7);
        OpenWaitTime = row.Int(8);
        Skin = row.Text(9);
        Features = row.List(10, feature => new AreaFeature(feature));
        CanMove = row.Optional(11, TableValue.Bool);
        if (row.Length > 12) Effect = row.Read(12, value => new StrategyEffect(value, AttrProvider));
        if (row.Length > 13) Data = row.Read(13, value => new StrategyCustom(value));
    }

    /// <summary>What the area does, gathered from the features; of two of one type the later one counts.</summary>
    public AreaSetting Setting()
    {
        var setting = new AreaSetting { AreaId = AreaId };
        foreach (var feature in Features)
        {
            if (feature.Type == AreaFeature.Call)
            {
                setting.CallMode = feature.Flags("call_mode");
                setting.UnitTemplateId = feature.Number("template_id");
            }
            else if (feature.Type == AreaFeature.Logic)
            {
                setting.LogicMode = feature.Flags("logic_mode");
                if (feature.Params.ContainsKey("direct_id")) setting.DirectId = feature.Number("direct_id");
                if (feature.Params.ContainsKey("buff_id")) setting.BuffId = feature.Number("buff_id");
            }
        }
        return setting;
    }
}

public sealed class AreaFeature
{
    public const int Logic = 1, Call = 2;

    public AreaFeature(object? data)
    {
        var row = TableRow.From(data);
        Type = row.Int(0);
        Params = row.Read(1, TableValue.Map);
    }

    public int Type { get; }
    public Dictionary<string, object?> Params { get; }

    public int Number(string name) => TableValue.Int(Params.GetValueOrDefault(name));

    /// <summary>A list of 0 and 1 as the bits of one number, the first one lowest.</summary>
    public int Flags(string name) => MathTools.ConvertArrayToInt(TableValue.IntList(Params.GetValueOrDefault(name)));
}

/// <summary>What an area made from a template does.</summary>
public sealed class AreaSetting
{
    public int AreaId, LogicMode, DirectId, SkillId, BuffId, CallMode, UnitTemplateId;
}
