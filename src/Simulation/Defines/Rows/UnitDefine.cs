namespace Core.Defines;

using Hexmarch;

/// <summary>A kind of troops.</summary>
[KeyColumn(1)]
public sealed class UnitDefine : DefineBase
{
    [Column(2)] public int Category { get; set; }
    [Column(3)] public byte Type { get; set; }
    [Column(4)] public ushort Range { get; set; }
    [Column(5)] public TargetModeDefine TargetMode { get; set; }
    [Column(6)] public bool CanDestroy { get; set; }
    [Column(7)] public bool CanAi { get; set; }
    [Column(8)] public UnitLevel[] Levels { get; set; } = [];
    [Column(9)] public string Name { get; set; } = "";
    [Column(10)] public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="UnitLevel.DefineDefault"/> holds.</summary>
    [Column(11)] public string[] DefineKeys { get; set; } = [];
    [Column(12)] public int[] Healths { get; set; } = [];
    [Column(13)] public string DimensionScore { get; set; } = "";
    [Column(14)] public string[] NoticeKeys { get; set; } = [];

    public override void FromData(object?[] data)
    {
        base.FromData(data);
        if (Levels.Length == 0) Levels = [new(AttrProvider)];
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
