namespace Core.Defines;

using Hexmarch;

/// <summary>Whom an ability is aimed at.</summary>
public enum TargetModeDefine : byte { None, Single, Self, Range }

/// <summary>A kind of building. A building that is changed or raised in the match becomes another row of its family.</summary>
[KeyColumn(1)]
public sealed class BuildDefine : DefineBase
{
    public BuildDefine() { }
    public BuildDefine(object?[] data) => FromData(data);

    /// <summary>The row as it was read.</summary>
    public object?[] originData = [];

    [Column(2)] public byte Type { get; set; }
    [Column(3)] public ushort Range { get; set; }
    [Column(4)] public TargetModeDefine TargetMode { get; set; }
    [Column(5)] public int FixRange { get; set; }
    [Column(6)] public bool CanDestroy { get; set; }
    [Column(7)] public BuildLevel[] Levels { get; set; } = [];
    [Column(8)] public string Name { get; set; } = "";
    [Column(9)] public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="BuildLevel.DefineDefault"/> holds.</summary>
    [Column(10)] public string[] DefineKeys { get; set; } = [];
    [Column(11)] public int LogicRange { get; set; }
    [Column(12)] public BuildMode[] Modes { get; set; } = [];
    [Column(13)] public byte BuildingType { get; set; }
    [Column(14)] public string[] NoticeKeys { get; set; } = [];

    /// <summary>The family, such as "house" or "machine".</summary>
    [Column(15)] public string ParentKey { get; set; } = "";

    /// <summary>The place in the family, from 1.</summary>
    [Column(16)] public int ParentLevel { get; set; }

    /// <summary>The strengthening that comes by itself at the family's third level; 0 for none.</summary>
    [Column(18)] public int DefaultStrengthen { get; set; }

    public StrategyEffect? Effect => Levels is [var first, ..] ? first.Effect : null;

    public override void FromData(object?[] data)
    {
        originData = data;
        base.FromData(data);
        if (Levels.Length == 0) Levels = [new(AttrProvider)];
    }
}

/// <summary>A way in which a building is put up.</summary>
public readonly record struct BuildMode(byte Mode, byte Type)
{
    public static BuildMode Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Byte(0), row.Byte(1));
    }
}

public sealed class BuildLevel
{
    /// <summary>The one level of a building that states none.</summary>
    public BuildLevel(IAttrProvider? provider) => Effect = new(provider);

    public BuildLevel(object? data, IAttrProvider? provider)
    {
        var row = TableRow.From(data);
        Show = row.List(0);
        CanDefense = row.Bool(1);
        DefendRange = row.Byte(2);
        RecoverTime = row.Int(3);
        BuildTime = row.Int(4);
        RemoveTime = row.Int(5);
        Level = row.Int(6);
        DefineDefault = row.Optional(12, TableValue.IntList);
        NoticeDefault = row.Optional(13, TableValue.IntList);
        Effect = row.Optional(14, effect => new StrategyEffect(effect, provider));
        if (row.Length > 14) Attr.Update(Effect.Attrs);
    }

    /// <summary>What the view needs for its first picture.</summary>
    public object?[]? Show { get; }
    public bool CanDefense { get; }

    /// <summary>How far the garrison reaches.</summary>
    public byte DefendRange { get; }

    // Milliseconds
    public int RecoverTime { get; }
    public int BuildTime { get; }
    public int RemoveTime { get; }

    public int Level { get; }
    public int[] DefineDefault { get; } = [];
    public int[] NoticeDefault { get; } = [];
    public StrategyEffect Effect { get; }
    public ShowAttr Attr { get; } = new();
}
