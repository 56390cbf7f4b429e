namespace Core.Defines;

using Hexmarch;

/// <summary>The targeting mode of an ability.</summary>
public enum TargetModeDefine : byte
{
    None,
    Single,
    Self,
    Range,
}

/// <summary>A kind of building. An upgrade or conversion switches a building to another row.</summary>
[KeyColumn(1)]
public sealed class BuildDefine : DefineBase
{
    public BuildDefine() { }

    public BuildDefine(object?[] data) => FromData(data);

    /// <summary>The row as it was read.</summary>
    public object?[] originData = [];

    [Column(2)]
    public byte Type { get; set; }

    [Column(3)]
    public ushort Range { get; set; }

    [Column(4)]
    public TargetModeDefine TargetMode { get; set; }

    [Column(5)]
    public int FixRange { get; set; }

    [Column(6)]
    public bool CanDestroy { get; set; }

    [Column(7)]
    public BuildLevel[] Levels { get; set; } = [];

    [Column(8)]
    public string Name { get; set; } = "";

    [Column(9)]
    public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="BuildLevel.DefineDefault"/> holds.</summary>
    [Column(10)]
    public string[] DefineKeys { get; set; } = [];

    [Column(11)]
    public int LogicRange { get; set; }

    [Column(12)]
    public BuildMode[] Modes { get; set; } = [];

    [Column(13)]
    public byte BuildingType { get; set; }

    [Column(14)]
    public string[] NoticeKeys { get; set; } = [];

    /// <summary>The family, such as "train" or "machine" (see <see cref="BuildFamily"/>).</summary>
    [Column(15)]
    public string ParentKey { get; set; } = "";

    /// <summary>The level within the family, from 1.</summary>
    [Column(16)]
    public int ParentLevel { get; set; }

    /// <summary>The default strengthening at the family's third level; 0 for none.</summary>
    [Column(18)]
    public int DefaultStrengthen { get; set; }

    /// <summary>The kinds that it can become, in the order of the building's menu.</summary>
    [Column(19, Optional = true)]
    public string[] Next { get; set; } = [];

    /// <summary>Only the player himself chooses among them: "upgrade all" leaves the building alone.</summary>
    [Column(20, Optional = true)]
    public bool IsNextChosen { get; set; }

    /// <summary>What "upgrade all" makes of it; null for nothing.</summary>
    public string? DefaultNext => IsNextChosen ? null : Next.FirstOrDefault();

    public StrategyEffect? Effect => Levels is [var first, ..] ? first.Effect : null;

    /// <summary>
    /// Replays bring the tables of their version. The older ones do not say what a building becomes: it rose within its
    /// family, and nobody but the player chose the last form of a tower.
    /// </summary>
    public static void CompleteOldTable(IReadOnlyList<BuildDefine> rows)
    {
        if (rows.Any(row => row.Next.Length > 0))
            return;
        foreach (var row in rows.Where(row => row.ParentLevel > 0))
        {
            row.Next =
            [
                .. rows.Where(next => next.ParentKey == row.ParentKey && next.ParentLevel == row.ParentLevel + 1)
                    .Select(next => next.Key),
            ];
            row.IsNextChosen = row.Next.Length > 1 && row.ParentKey == BuildFamily.Tower;
        }
    }

    public override void FromData(object?[] data)
    {
        originData = data;
        base.FromData(data);
        if (Levels.Length == 0)
            Levels = [new(AttrProvider)];
    }
}

/// <summary>A construction mode of a building.</summary>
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
    private const int EffectColumn = 14;

    /// <summary>The default level of a building whose row lists none.</summary>
    public BuildLevel(IAttrProvider? provider) => Effect = new(provider);

    public BuildLevel(object? data, IAttrProvider? provider)
        : this(provider)
    {
        var row = TableRow.From(data);
        Columns.Fill(this, row, provider);
        if (row.Length > EffectColumn)
            Attr.Update(Effect.Attrs);
    }

    /// <summary>Initial display data for the view.</summary>
    [Column(0)]
    public object?[]? Show { get; private set; }

    [Column(1)]
    public bool CanDefense { get; private set; }

    /// <summary>The garrison's range.</summary>
    [Column(2)]
    public byte DefendRange { get; private set; }

    // In milliseconds.
    [Column(3)]
    public int RecoverTime { get; private set; }

    [Column(4)]
    public int BuildTime { get; private set; }

    [Column(5)]
    public int RemoveTime { get; private set; }

    [Column(6)]
    public int Level { get; private set; }

    [Column(12, Optional = true)]
    public int[] DefineDefault { get; private set; } = [];

    [Column(13, Optional = true)]
    public int[] NoticeDefault { get; private set; } = [];

    [Column(EffectColumn, Optional = true)]
    public StrategyEffect Effect { get; private set; }
    public ShowAttr Attr { get; } = new();
}
