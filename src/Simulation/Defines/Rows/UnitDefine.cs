namespace Core.Defines;

using Hexmarch;

/// <summary>A kind of troops.</summary>
public sealed class UnitDefine : DefineBase
{
    public int Category { get; set; }
    public byte Type { get; set; }
    public ushort Range { get; set; }
    public TargetModeDefine TargetMode { get; set; }
    public bool CanDestroy { get; set; }
    public bool CanAi { get; set; }
    public UnitLevel[] Levels { get; set; } = [];
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="UnitLevel.DefineDefault"/> holds.</summary>
    public string[] DefineKeys { get; set; } = [];
    public int[] Healths { get; set; } = [];
    public string DimensionScore { get; set; } = "";
    public string[] NoticeKeys { get; set; } = [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Category = row.Int(2);
        Type = row.Byte(3);
        Range = row.UShort(4);
        TargetMode = (TargetModeDefine)row.Byte(5);
        CanDestroy = row.Bool(6);
        CanAi = row.Bool(7);
        Levels = row.RequiredList(8, level => new UnitLevel(level, AttrProvider));
        if (Levels.Length == 0) Levels = [new(AttrProvider)];
        Name = row.Text(9);
        Desc = row.Text(10);
        DefineKeys = row.TextList(11);
        Healths = row.IntList(12);
        DimensionScore = row.Text(13);
        NoticeKeys = row.TextList(14);
    }
}

public sealed class UnitLevel
{
    /// <summary>The one level of troops that state none.</summary>
    public UnitLevel(IAttrProvider? provider) => Effect = new(provider);

    public UnitLevel(object? data, IAttrProvider? provider)
    {
        var row = TableRow.From(data);
        Show = row.List(0);
        ReviveTime = row.Int(1);
        PowerPoint = row.Int(2);
        Level = row.Int(3);
        DefineDefault = row.Optional(9, TableValue.IntList);
        NoticeDefault = row.Optional(10, TableValue.IntList);
        Healths = row.Optional(11, TableValue.IntList);
        CanDefense = row.Optional(12, TableValue.Bool);
        if (!row.Has(13)) return;
        Effect = row.Read(13, effect => new StrategyEffect(effect, provider));
        Attr.Update(Effect.Attrs);
    }

    /// <summary>What the view needs for its first picture.</summary>
    public object?[]? Show { get; }
    public int ReviveTime { get; }
    public int PowerPoint { get; }
    public int Level { get; }
    public int[] DefineDefault { get; } = [];
    public int[] NoticeDefault { get; } = [];
    public int[] Healths { get; } = [];
    public bool CanDefense { get; }

    /// <summary>None where the table states none, unlike a building's.</summary>
    public StrategyEffect? Effect { get; }
    public ShowAttr Attr { get; } = new();
}
