namespace Core.Defines;

using Hexmarch;

/// <summary>Whom an ability is aimed at.</summary>
public enum TargetModeDefine : byte { None, Single, Self, Range }

/// <summary>A kind of building. A building that is changed or raised in the match becomes another row of its family.</summary>
public sealed class BuildDefine : DefineBase
{
    public BuildDefine() { }
    public BuildDefine(object?[] data) => FromData(data);

    /// <summary>The row as it was read.</summary>
    public object?[] originData = [];

    public byte Type { get; set; }
    public ushort Range { get; set; }
    public TargetModeDefine TargetMode { get; set; }
    public int FixRange { get; set; }
    public bool CanDestroy { get; set; }
    public BuildLevel[] Levels { get; set; } = [];
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="BuildLevel.DefineDefault"/> holds.</summary>
    public string[] DefineKeys { get; set; } = [];
    public int LogicRange { get; set; }
    public BuildMode[] Modes { get; set; } = [];
    public byte BuildingType { get; set; }
    public string[] NoticeKeys { get; set; } = [];

    /// <summary>The family, such as "house" or "machine".</summary>
    public string ParentKey { get; set; } = "";

    /// <summary>The place in the family, from 1.</summary>
    public int ParentLevel { get; set; }

    /// <summary>The strengthening that comes by itself at the family's third level; 0 for none.</summary>
    public int DefaultStrengthen { get; set; }

    public StrategyEffect? Effect => Levels is [var first, ..] ? first.Effect : null;

    public override void FromData(object?[] data)
    {
        originData = data;
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Type = row.Byte(2);
        Range = row.UShort(3);
        TargetMode = (TargetModeDefine)row.Byte(4);
        FixRange = row.Int(5);
        CanDestroy = row.Bool(6);
        Levels = row.RequiredList(7, level => new BuildLevel(level, AttrProvider));
        if (Levels.Length == 0) Levels = [new(AttrProvider)];
        Name = row.Text(8);
        Desc = row.Text(9);
        DefineKeys = row.TextList(10);
        LogicRange = row.Int(11);
        Modes = row.RequiredList(12, BuildMode.Read);
        BuildingType = row.Byte(13);
        NoticeKeys = row.TextList(14);
        ParentKey = row.Text(15);
        ParentLevel = row.Int(16);
        DefaultStrengthen = row.Int(18);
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
